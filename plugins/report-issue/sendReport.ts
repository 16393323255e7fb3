/*
 * Sends an issue report in three steps: read all items, post the description with the list of
 * files, and upload each file to the address that the answer gives for it. Files and addresses are
 * matched by position, so the order of the items must hold throughout. Progress is told as the
 * number of files accepted so far.
 */
import { errorLogger, http, rootScope } from '@kovraCore';
import * as v from 'valibot';
import { webAddress } from '../shared/state/answer-shapes/index';
import { getItemAddress, type IssueMediaItem } from './mediaItems';

export interface Report {
  description: string;
  items: IssueMediaItem[];
  openedFrom?: string;
}

const answerShape = v.object({ files: v.array(v.object({ signedUrl: webAddress })) });

async function readItem(item: IssueMediaItem, index: number) {
  const { blob, mimeType } = item;
  const address = getItemAddress(item);
  if (!address) throw new Error(`Invalid media item at index ${index}: no blob or compressedPath`);
  // A nameless item takes its ending from its address: the first one, at a path ending in
  // "photo.jpg", becomes "file-0.jpg".
  const filename = item.filename || `file-${index}.${address.split('.').at(-1)}`;
  // Content that is already in memory needs no request.
  if (blob) return { filename, mimeType, content: blob };
  const answer = await fetch(address);
  // Some hosts serve their files without a status.
  if (answer.status >= 400) throw new Error(`${filename} can't be read (HTTP ${answer.status})`);
  return { filename, mimeType, content: await answer.blob() };
}

/** Files the report, then uploads its files one by one; rejects at the first thing that fails. */
export async function sendReport(
  { description, items, openedFrom }: Report,
  onProgress: (current: number, total: number) => void,
): Promise<void> {
  // Done before anything is posted, so an item that can't be read leaves no report behind.
  // `Promise.all` keeps the order of the items.
  const files = await Promise.all(items.map(readItem));
  const { version, target, platform, device } = rootScope;
  const network = errorLogger.getNetworkInformation();
  const { data } = await http.post('/services/v1/issue-reporting', {
    shape: answerShape,
    data: {
      description,
      metadata: { openedFrom, version, target, platform, device, network },
      files: files.map(({ filename, mimeType }) => ({ filename, mimeType })),
    },
  });
  // Files beyond the number of addresses are not uploaded: three files and two addresses make two
  // uploads, and a total of 2.
  const uploads = files.slice(0, data.files.length);
  onProgress(0, uploads.length);
  for (const [index, { filename, mimeType, content }] of uploads.entries()) {
    // The storage is not one of our servers: it must not get the user's token.
    const answer = await fetch(data.files[index]!.signedUrl, {
      method: 'PUT',
      headers: { 'Content-Type': mimeType || 'application/octet-stream' },
      body: content,
    });
    // The report is already filed by now, and so are the files before this one; the rejection
    // takes none of that back.
    if (!answer.ok) throw new Error(`${filename} was not accepted (HTTP ${answer.status})`);
    onProgress(index + 1, uploads.length);
  }
}

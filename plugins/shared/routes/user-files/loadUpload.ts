import { http, store, utils } from '@kovraCore';
import { writable } from 'svelte/store';
import * as v from 'valibot';
import { lenient, webAddress } from '../../state/answer-shapes/index';
import { readText, userFileTypes } from '../../ui/read-user-file/index';
import { displayUserFile, showForeignPictures } from './displayUserFile';
import { toOutsideAddress } from './toOutsideAddress';

export const uploadShape = v.object({
  /** The owner's description. */
  name: v.fallback(v.string(), ''),
  fileName: v.fallback(v.string(), ''),
  size: v.fallback(v.number(), 0),
  type: v.picklist(userFileTypes),
  /** URI-encoded. */
  contentUrl: v.string(),
  thumbnailUrl: lenient(webAddress),
  showSpeed: lenient(v.boolean()),
  openData: lenient(v.boolean()),
  /** Set on the records of the community's list. */
  public: lenient(v.boolean()),
  username: v.fallback(v.string(), ''),
  avatar: lenient(webAddress),
  createdAt: lenient(v.string()),
});

/** A file in the upload service. */
export type UploadRecord = v.InferOutput<typeof uploadShape>;

/** A file that is renewed from its source. */
export interface DynamicUpload {
  dynamic: unknown;
  /** URI-encoded. */
  contentUrl: string;
  type: string;
}

export interface InlineUpload {
  content: string;
  type: string;
  showSpeed?: boolean;
}

export type UploadInput = DynamicUpload | InlineUpload | { id: string };

/** The stored file that the viewer shows. */
export const shownUploadId = writable<string | undefined>();

/** The address of a file's content, if it is one that may be loaded. */
export function decodeContentUrl(contentUrl: string): string | undefined {
  try {
    return toOutsideAddress(decodeURIComponent(contentUrl));
  } catch {
    return undefined;
  }
}

/** The text of a file, whatever type its server gives it. Fails with an `HttpError` only. */
export async function loadContent(contentUrl: string, abortSignal?: AbortSignal): Promise<string> {
  const address = decodeContentUrl(contentUrl);
  if (!address)
    throw new utils.HttpError(400, 'The content of an upload must lie at a web address outside the back end');
  // Only its reader can tell whether it is sound; trying again must ask the server.
  const { status, data } = await http.get<ArrayBuffer>(address, { abortSignal, binary: true, cache: false });
  if (status !== 200) throw new utils.HttpError(status, 'Request failed');
  return readText(new Blob([data]));
}

/**
 * Shows an upload on the map, unless the signal was aborted meanwhile; yields the record of a stored one. `keepsView` is
 * asked once the file is there.
 */
export async function loadUpload(
  input: UploadInput,
  abortSignal?: AbortSignal,
  keepsView = () => false,
): Promise<UploadRecord | undefined> {
  let record: UploadRecord | undefined;
  let file: InlineUpload;
  if ('dynamic' in input) {
    file = { type: input.type, content: await loadContent(input.contentUrl, abortSignal) };
  } else if ('content' in input) {
    file = input;
  } else {
    const path = `/imaker/uploads/${encodeURIComponent(input.id)}`;
    record = (await http.get(path, { abortSignal, shape: uploadShape })).data;
    file = { ...record, content: await loadContent(record.contentUrl, abortSignal) };
  }
  abortSignal?.throwIfAborted();
  if (record?.username && record.username === store.get('user')?.username) await showForeignPictures();
  await displayUserFile(file.content, file.type, file.showSpeed, keepsView());
  return record;
}

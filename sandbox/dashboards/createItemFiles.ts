import { uploadedFiles } from '../roles/media/uploadedFiles';
import {
  compileRoutes,
  matchRoute,
  RequestError,
  type SandboxContext,
  type SandboxRequest,
} from '../server/routes';
import { uploadTypes, type UploadedFile } from '../uploads/createUploads';
import type { Item } from './Item';

/** No account has this id, so the files of dashboards stand in nobody's own list. */
const serviceId = 0;
export const largestFileBytes = 10 * 1024 * 1024;

export interface ItemFiles {
  /** Keeps the content that came with a new upload, or fetches that of a dynamic one. */
  store: (item: Item, request: SandboxRequest) => Promise<void>;
  refresh: (item: Item, request: SandboxRequest) => Promise<void>;
  remove: (item: Item) => void;
  /** The item as clients get it, with the addresses under which they see the sandbox. */
  describe: (item: Item, request: SandboxRequest) => Record<string, unknown>;
}

function findType({ uploadType }: Item, content: string): UploadedFile['type'] {
  const named = uploadTypes.find((type) => type === uploadType);
  return named ?? (content.includes('<gpx') ? 'gpx' : content.includes('<kml') ? 'kml' : 'geojson');
}

const findMedia = ({ origin }: SandboxRequest) => origin.replace(/data-node$/, 'media');

/** The samples don't know the sandbox's address. */
const completeUrl = (url: unknown, { origin }: SandboxRequest) =>
  typeof url === 'string' && url.startsWith('/sandbox/') ? new URL(url, origin).href : url;

/** The files behind the uploads and dynamic uploads of dashboards. */
export function createItemFiles(context: SandboxContext): ItemFiles {
  const { now, uploads } = context;
  const sources = compileRoutes(uploadedFiles(context));

  function keep(item: Item, content: string) {
    const [name, type] = [String(item.title), findType(item, content)];
    const file = { name, fileName: `${name}.${type}`, type, content, username: '' };
    item.fileId = uploads.add({ ...file, showSpeed: false, openData: false }, serviceId).id;
    item.uploadType = type;
  }

  /** Without a request: no address that a user names may lead this machine anywhere. */
  async function fetchSource(item: Item, request: SandboxRequest): Promise<string> {
    const url = String(completeUrl(item.url, request)).trim();
    const media = `${findMedia(request)}/`;
    const match = url.startsWith(media) && matchRoute(sources, 'GET', url.slice(media.length).split('/'));
    const body = match && (await match.route({ ...request, params: match.params })).body;
    if (typeof body !== 'string')
      throw new RequestError(400, `The sandbox fetches only its own files, below ${media}`);
    item.lastFetchedAt = new Date(now()).toISOString();
    return body;
  }

  return {
    async store(item, request) {
      if (item.type === 'dynamic_upload') keep(item, await fetchSource(item, request));
      if (item.type !== 'upload') return;
      const { content } = request.json<{ content?: unknown }>();
      if (typeof content !== 'string' || !content)
        throw new RequestError(400, 'Expected the file as "content"');
      item.size = Buffer.byteLength(content);
      if (Number(item.size) > largestFileBytes) throw new RequestError(413, 'The file is too large');
      keep(item, content);
    },
    async refresh(item, request) {
      if (item.type !== 'dynamic_upload') throw new RequestError(400, 'This item is no dynamic upload');
      const content = await fetchSource(item, request);
      if (item.fileId) uploads.get(item.fileId).content = content;
    },
    remove({ fileId }) {
      const upload = fileId && uploads.get(fileId);
      if (upload && upload.ownerId === serviceId) uploads.remove(upload);
    },
    describe({ fileId, ...item }, request) {
      const url = completeUrl(item.url, request);
      // A sample that was never copied is read at its source.
      if (!fileId)
        return {
          ...item,
          url,
          ...(item.type === 'dynamic_upload' && { contentUrl: encodeURIComponent(String(url)) }),
        };
      const folder = `${findMedia(request)}/uploads/${fileId}`;
      const ofUpload = item.type === 'upload' && {
        size: Buffer.byteLength(uploads.get(fileId).content),
        thumbnailUrl: `${folder}/thumbnail.jpg`,
      };
      return { ...item, url, contentUrl: encodeURIComponent(`${folder}/content`), ...ofUpload };
    },
  };
}

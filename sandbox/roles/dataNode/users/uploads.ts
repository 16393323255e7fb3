/*
 * Lists, shows, saves and deletes uploaded track files. Saving checks the body and takes the
 * author from the signed-in account; each answer with a file goes through `describe`, which adds
 * its size and its addresses on the sibling roles. The public list is paged by the id of the last
 * file seen, whereas an account's own list comes whole. A single file is readable by its id
 * without an account.
 */
import { RequestError, takeUpTo, type Role, type SandboxRequest } from '../../../server/routes';
import { uploadTypes, type Upload, type UploadedFile } from '../../../uploads/createUploads';

const pageSize = 12;
/**
 * The limit itself is already too much: a file must stay below it.
 */
const limitBytes = 5 * 1024 * 1024;
const longestText = 255;

function describe(upload: Upload, { origin }: SandboxRequest) {
  const { id, name, fileName, type, content, showSpeed, openData, username, createdAt } = upload;
  // Roles differ in the last part of the origin, so `…/data-node` becomes `…/media`.
  const onRole = (role: string) => origin.replace(/data-node$/, role);
  return {
    ...{ _id: id, name, fileName, type, showSpeed, openData, username },
    size: Buffer.byteLength(content),
    createdAt: new Date(createdAt).toISOString(),
    avatar: `${onRole('web-site')}/img/avatar.jpg`,
    contentUrl: encodeURIComponent(`${onRole('media')}/uploads/${id}/content`),
    thumbnailUrl: `${onRole('media')}/uploads/${id}/thumbnail.jpg`,
  };
}

/** Whom the body names as the author, and what it says of the size, does not count. */
function readFile(request: SandboxRequest, username: string): UploadedFile {
  // A body of `null` becomes an empty record, so it fails the checks below with a 400 instead of
  // an error on reading a field.
  const body = request.json<Record<string, unknown> | null>() ?? {};
  // Blank text is refused, but accepted text is returned untrimmed. `longest` counts characters as
  // JavaScript does, not bytes.
  const readText = (field: string, longest = Infinity) => {
    const text = body[field];
    if (typeof text === 'string' && text.trim() && text.length <= longest) return text;
    throw new RequestError(400, `Expected "${field}" as a text that is neither empty nor too long`);
  };
  const type = uploadTypes.find((known) => known === body.type);
  if (!type) throw new RequestError(400, `Expected "type" as one of ${uploadTypes.join(', ')}`);
  const content = readText('content');
  // Measured in bytes as UTF-8, since the text's length would let `ä` count as one instead of two.
  if (Buffer.byteLength(content) >= limitBytes)
    throw new RequestError(413, 'Expected a file of less than 5 MiB');
  const [name, fileName] = [readText('name', longestText), readText('fileName', longestText)];
  // Kept for `gpx` alone, and just for a real `true`; the text "true" counts as false.
  const showSpeed = type === 'gpx' && body.showSpeed === true;
  return { name, fileName, type, content, showSpeed, openData: body.openData === true, username };
}

export const uploads: Role = ({ accounts, uploads: files }) => {
  function listPublic(request: SandboxRequest) {
    const all = files.list().filter(({ openData }) => openData);
    const lastId = request.query.get('lastId');
    // After a file that was deleted meanwhile the list goes on with the samples.
    const last = lastId ? all.findIndex(({ id }) => id === lastId) : -1;
    // Without `lastId`, `last` is -1 and the page starts at 0; when the last file seen is at index
    // 11, the next page starts at 12. Samples are recognised by having no owner.
    const start = lastId && last < 0 ? all.findIndex(({ ownerId }) => ownerId === undefined) : last + 1;
    // After the last file the slice is empty, which tells a client that the list has ended.
    const page = all.slice(start, start + pageSize);
    return { body: { uploads: page.map((upload) => ({ ...describe(upload, request), public: true })) } };
  }

  return {
    'GET /imaker/preview/uploads/': listPublic,

    'GET /imaker/uploads': (request) => {
      if (request.query.get('public') === 'true') return listPublic(request);
      const { id } = accounts.requireAccount(request);
      const own = files.list().filter(({ ownerId }) => ownerId === id);
      return { body: { uploads: own.map((upload) => describe(upload, request)) } };
    },

    'GET /imaker/uploads/:id': (request) => ({ body: describe(files.get(request.params.id!), request) }),

    'POST /imaker/uploads': takeUpTo(2 * limitBytes, (request) => {
      // The account is asked for before the body is read, so a missing account is reported ahead
      // of faults in the file.
      const { id, username } = accounts.requireAccount(request);
      return { body: { id: files.add(readFile(request, username), id).id } };
    }),

    'DELETE /imaker/uploads': (request) => {
      const { id } = accounts.requireAccount(request);
      const upload = files.get(request.query.get('id') ?? '');
      // Samples have no `ownerId`, so they match no account and cannot be deleted here.
      if (upload.ownerId !== id) throw new RequestError(403, 'Only its owner deletes an upload');
      files.remove(upload);
      return {};
    },
  };
};

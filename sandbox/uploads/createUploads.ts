/*
 * Keeps map files in one array, newest first, beginning with the samples. The array is made at the
 * first `list()`, through which the other methods reach it, so the ages of the samples count from
 * that moment. `add` changes the array in place, while `remove` puts a new one in its stead, so a
 * list fetched earlier shows later additions only until something is removed.
 */
import { randomBytes } from 'node:crypto';
import { RequestError } from '../server/routes';
import { createSampleFiles } from './sampleFiles';

export const uploadTypes = ['geojson', 'gpx', 'kml'] as const;

export interface UploadedFile {
  name: string;
  fileName: string;
  type: (typeof uploadTypes)[number];
  content: string;
  showSpeed: boolean;
  openData: boolean;
  username: string;
}

export interface Upload extends UploadedFile {
  id: string;
  /** None for the samples. */
  ownerId?: number;
  createdAt: number;
}

export interface Uploads {
  /** The newest first. */
  list: () => Upload[];
  /** Answers with 404 if there is none. */
  get: (id: string) => Upload;
  add: (file: UploadedFile, ownerId: number) => Upload;
  remove: (upload: Upload) => void;
}

const mostCharacters = 128 * 1024 * 1024;
/**
 * The sample at index 0 is 0.3 × 7 = 2.1 hours old and the next one 9.1, which keeps them newest
 * first.
 */
const sampleSpacingMs = 7 * 3_600_000;

/** The files of the upload service, in memory. Whoever knows an id may read the file. */
export function createUploads(now: () => number): Uploads {
  let uploads: Upload[] | undefined;
  const list = () =>
    (uploads ??= createSampleFiles().map((file, i) => ({
      ...file,
      createdAt: now() - (i + 0.3) * sampleSpacingMs,
    })));

  return {
    list,
    get(id) {
      const upload = list().find((other) => other.id === id);
      if (!upload) throw new RequestError(404, `No such upload: "${id}"`);
      return upload;
    },
    add(file, ownerId) {
      // The new file counts too, and the sum is checked before anything is stored, so a refused
      // file leaves the list as it was.
      const held = list().reduce((sum, { content }) => sum + content.length, file.content.length);
      if (held > mostCharacters) throw new RequestError(413, 'The upload service is full');
      const upload = { ...file, id: randomBytes(16).toString('hex'), ownerId, createdAt: now() };
      list().unshift(upload);
      return upload;
    },
    remove(upload) {
      // Compares by identity: pass the object that `get` or `list` gave, because a copy removes
      // nothing.
      uploads = list().filter((other) => other !== upload);
    },
  };
}

import { trans, utils } from '@kovraCore';
import { readText } from './readText';

export const userFileTypes = ['geojson', 'gpx', 'kml'] as const;

export type UserFileType = (typeof userFileTypes)[number];

export interface UserFileRecord {
  fileName: string;
  /** Bytes. */
  size: number;
  type: UserFileType;
  content: string;
}

const jsonExtensions = ['geojson', 'json'];
const xmlExtensions = ['gpx', 'kml', 'xml'];

/** The name of the first element, behind the declarations and comments; each ends at its first end, or many take ages. */
const rootName =
  /^(?:\s|\ufeff|<\?(?:(?!\?>)[^])*\?>|<!--(?:(?!-->)[^])*-->|<!D[^>]*>)*<(?:[\w.-]+:)?(gpx|kml)[\s/>]/;

/** How a file ends that has come whole. */
const ending = /\/(?:(?:[\w.-]+:)?(?:gpx|kml)\s*)?>(?:\s|<!--(?:(?!-->)[^])*-->)*$/;
const longestEnding = 1000;

/**
 * Reads a GeoJSON, GPX or KML file of the device. Rejects with a plain text for the user. Whether the content is sound
 * shows when it is displayed: to parse a long track takes seconds.
 */
export async function readUserFile(file: File, maxBytes: number): Promise<UserFileRecord> {
  const { t } = trans;
  const { name: fileName, size } = file;
  const extension = fileName.split('.').at(-1)!.toLowerCase();
  const isJson = jsonExtensions.includes(extension);
  if (!isJson && !xmlExtensions.includes(extension)) throw t.UPLOAD_FILE_UNSUPPORTED;
  if (size > maxBytes) throw utils.template(t.UPLOAD_FILE_TOO_LARGE, { bytes: maxBytes });

  const content = await readText(file).catch(() => Promise.reject(t.UPLOAD_FILE_UNREADABLE));
  const type = isJson ? 'geojson' : (rootName.exec(content)?.[1] as UserFileType | undefined);
  const isWhole = isJson || ending.test(content.slice(-longestEnding));
  if (!type || !isWhole) throw t.UPLOAD_FILE_INVALID;
  return { fileName, size, type, content };
}

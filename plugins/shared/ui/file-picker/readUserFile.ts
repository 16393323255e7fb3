import { trans, utils } from '@kovraCore';
import { parseXML } from '@tessera';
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

function findXmlType(text: string): UserFileType | undefined {
  try {
    const root = parseXML(text).documentElement.localName;
    return root === 'gpx' || root === 'kml' ? root : undefined;
  } catch {
    return undefined;
  }
}

/** Reads a GeoJSON, GPX or KML file of the device. Rejects with a plain text for the user. */
export async function readUserFile(file: File, maxBytes: number): Promise<UserFileRecord> {
  const { t } = trans;
  const { name: fileName, size } = file;
  const extension = fileName.split('.').at(-1)!.toLowerCase();
  const isJson = jsonExtensions.includes(extension);
  if (!isJson && !xmlExtensions.includes(extension)) throw t.UPLOAD_FILE_UNSUPPORTED;
  if (size > maxBytes) throw utils.template(t.UPLOAD_FILE_TOO_LARGE, { bytes: maxBytes });

  const content = await readText(file).catch(() => Promise.reject(t.UPLOAD_FILE_UNREADABLE));
  const type = isJson ? 'geojson' : findXmlType(content);
  if (!type) throw t.UPLOAD_FILE_INVALID;
  return { fileName, size, type, content };
}

/*
 * Holds the rules for files that are fetched again and again from an address: the shape of what is
 * stored, what the address tells of the file, and the check of what the user enters. A stored
 * interval that is missing or below one second becomes 300, while the check for users is stricter.
 */
import { trans, utils } from '@kovraCore';
import * as v from 'valibot';
import { textOrEmpty } from '../fieldShapes';

export const defaultIntervalSeconds = 300;

export const dynamicUploadShape = v.object({
  /** The source, of which the service keeps a copy. */
  url: v.string(),
  /** The copy, URI-encoded; the service sets it. */
  contentUrl: v.string(),
  uploadType: v.string(),
  lastFetchedAt: textOrEmpty,
  /** In seconds. */
  minUpdateInterval: v.fallback(v.pipe(v.number(), v.finite(), v.minValue(1)), defaultIntervalSeconds),
});

export type DynamicUpload = v.InferOutput<typeof dynamicUploadShape>;

const typesByExtension = new Map([
  ['gpx', 'gpx'],
  ['kml', 'kml'],
  ['geojson', 'geojson'],
  ['json', 'geojson'],
]);

/** What an address tells of the file behind it. */
export function describeSource(text: string): { host: string; name: string; type?: string } | undefined {
  const address = utils.toWebAddress(text.trim());
  if (!address) return undefined;
  const { hostname, pathname } = new URL(address);
  // The slashes go first, so "/data/track.GPX" gives the name "datatrack" and, in lower case, the
  // type "gpx". Without a dot the whole path is the name and there is no type.
  const parts = pathname.replaceAll('/', '').split('.');
  const extension = parts.length > 1 ? parts.pop()! : '';
  return { host: hostname, name: parts.join('.'), type: typesByExtension.get(extension.toLowerCase()) };
}

/**
 * Whole minutes from one upwards: 90 fails as 1.5 minutes, and 0 and -60 fail only at the second
 * test.
 */
export const isValidInterval = (seconds: number): boolean => Number.isInteger(seconds / 60) && seconds >= 60;

export function validateDynamicUpload({ url, minUpdateInterval }: DynamicUpload): string | null {
  if (!url.trim()) return trans.t.DASHBOARDS_DYNAMIC_UPLOAD_URL_EMPTY_ERROR;
  return isValidInterval(minUpdateInterval) ? null : trans.t.DASHBOARDS_DYNAMIC_UPLOAD_INTERVAL_ERROR;
}

import { errors, fetch, http, store } from '@kovraCore';
import {
  archiveShape,
  categoriesShape,
  webcamShape,
  webcamsListShape,
  type Timespan,
  type WebcamArchiveFrame,
  type WebcamCategory,
  type WebcamDetail,
} from './webcamRecords';

/** Nothing for a webcam that can't be had, whatever the reason. */
export async function getWebcamDetail(id: number, imageSize: string): Promise<WebcamDetail | undefined> {
  try {
    const { data } = await http.get(fetch.getWebcamDetailUrl(id, imageSize), { shape: webcamShape });
    return { ...data, imageSize };
  } catch (error) {
    // The user is told that it has been reported.
    errors.logError('webcams', `Unable to load the webcam ${id}`, error);
    return undefined;
  }
}

/** Oldest first. */
export async function getWebcamArchive(
  id: number,
  imageSize: string,
  timespan: Timespan,
): Promise<WebcamArchiveFrame[]> {
  const { data } = await http.get(fetch.getWebcamArchiveUrl(id, imageSize, timespan), {
    shape: archiveShape,
  });
  return data;
}

/** A small picture for every hour of the last days, oldest first. */
export async function getWebcamHourlyArchive(
  id: number,
  abortSignal?: AbortSignal,
): Promise<WebcamArchiveFrame[]> {
  const { data } = await http.get(fetch.getWebcamHourlyArchiveUrl(id), { shape: archiveShape, abortSignal });
  return data;
}

/** Counts a view; nobody is told when that fails. */
export function getWebcamMetrics(id: number): void {
  http.get(fetch.getWebcamMetricsUrl(id)).catch(() => {});
}

/** Empty when they can't be had. */
export function getWebcamCategories(): Promise<WebcamCategory[]> {
  return http
    .get('/webcams/v1.0/categories', { qs: { lang: store.get('usedLang') }, shape: categoriesShape })
    .then(
      ({ data }) => data,
      () => [],
    );
}

export async function getWebcamsList(
  url: string,
  options?: Pick<http.HttpOptions, 'cache' | 'qs' | 'abortSignal'>,
) {
  const { data } = await http.get(url, { ...options, shape: webcamsListShape });
  return data;
}

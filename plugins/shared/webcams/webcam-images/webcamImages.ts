import { http, utils } from '@kovraCore';

type HttpOptions = http.HttpOptions;

export interface WebcamImage {
  webcamId: string | number;
  size: 'icon' | 'thumbnail' | 'preview' | 'mobile' | 'full';
  /** The newest picture unless it is to be one by day. */
  state?: 'daylight';
}

/** Asks for the address of a webcam's picture. */
export function getWebcamImageUrl(
  { webcamId, size, state }: WebcamImage,
  options: HttpOptions = { cache: false },
) {
  const query = utils.qs(state ? { size, state } : { size });
  return http.get<string>(`/webcams/v1.0/webcams/image-url/${webcamId}?${query}`, options);
}

export interface WebcamTimes {
  webcamId: (string | number)[];
  /** Of the newest pictures, in ms. */
  lastUpdatedOn: number[];
}

export function getWebcamsLastUpdated(
  webcamIds: readonly (string | number)[],
  options: HttpOptions = { cache: false },
) {
  const query = utils.qs({ webcamIds: webcamIds.join(',') });
  return http.get<WebcamTimes>(`/webcams/v1.0/webcams/last-updated-on?${query}`, options);
}

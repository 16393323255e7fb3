import { http, utils } from '@kovraCore';
import * as v from 'valibot';
import { webAddress } from '../../state/answer-shapes/index';

type Options = Pick<http.HttpOptions, 'cache' | 'abortSignal'>;

export interface WebcamImage {
  webcamId: string | number;
  size: 'icon' | 'thumbnail' | 'preview' | 'mobile' | 'full';
  /** The newest picture unless it is to be one by day. */
  state?: 'daylight';
}

/** Asks for the address of a webcam's picture; anything but a web address fails. */
export function getWebcamImageUrl(
  { webcamId, size, state }: WebcamImage,
  options: Options = { cache: false },
) {
  const path = `/webcams/v1.0/webcams/image-url/${encodeURIComponent(webcamId)}`;
  return http.get(`${path}?${utils.qs({ size, state })}`, { ...options, shape: webAddress });
}

const timesShape = v.object({
  webcamId: v.array(v.union([v.string(), v.number()])),
  /** The times of the newest pictures, in ms. */
  lastUpdatedOn: v.array(v.number()),
});

export function getWebcamsLastUpdated(
  webcamIds: readonly (string | number)[],
  options: Options = { cache: false },
) {
  const query = utils.qs({ webcamIds: webcamIds.map(encodeURIComponent).join(',') });
  return http.get(`/webcams/v1.0/webcams/last-updated-on?${query}`, { ...options, shape: timesShape });
}

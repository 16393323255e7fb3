/*
 * Paints land and sea into a square RGB picture, pixel by pixel, and serves it as a PNG that is
 * drawn on the first request only.
 */
import type { Role } from '../../server/routes';
import { encodePng } from '../../world/data-tiles/encodePng';
import { toLatitude } from '../../world/mercator';
import { landShareAt } from '../../world/terrain';

const size = 1024;
const sea = [22, 40, 64];
const land = [104, 122, 142];

function drawWorld(): Promise<Buffer> {
  const pixels = new Uint8Array(size * size * 3);
  for (let y = 0; y < size; y++) {
    const lat = toLatitude((y + 0.5) / size);
    for (let x = 0; x < size; x++) {
      // Taken at the pixel's centre. The share blends the colours: 0 is sea, 1 is land, and 0.5
      // gives a red of 63.
      const share = landShareAt(lat, ((x + 0.5) / size) * 360 - 180);
      sea.forEach((value, channel) => {
        pixels[(y * size + x) * 3 + channel] = value + (land[channel]! - value) * share;
      });
    }
  }
  return encodePng(pixels, size, size, 3);
}

/**
 * Holds the promise, not the finished picture, so requests that arrive during the drawing wait for
 * the same work.
 */
let picture: Promise<Buffer> | undefined;

/** The whole world as a dark Mercator map, for the small maps of storms. */
export const worldThumbnail: Role = () => ({
  'GET /albums/a/world-thumbnail.png': async () => ({
    body: await (picture ??= drawWorld()),
    type: 'image/png',
    maxAgeSeconds: 86_400,
  }),
});

/*
 * Draws square map pictures around a place or over an area, by laying landscape tiles side by side
 * on a canvas. A request is first reduced to a section, which is a middle, a zoom and a size; the
 * section then serves as the key of the kept picture and as the order for the drawing. Positions
 * are shares of the world's width until `drawSection` turns them into pixels.
 */
import { createCanvas, loadImage } from '@napi-rs/canvas';
import { projectPlace } from '../maps/projection';
import { createTileStore } from '../maps/tileStore';
import { RequestError, type Role, type SandboxRequest } from '../server/routes';
import { runInWorker } from '../world/runInWorker';

const usualSize = 280;
const largestSize = 1024;
const tileSize = 512;
const highestZoom = 16;

/** Shares of the world's width. */
type Point = [x: number, y: number];

interface Section {
  middle: Point;
  zoom: number;
  size: number;
}

function readNumbers(text: string | null, count: number): number[] {
  const numbers = (text ?? '').split(',').map(Number);
  // Even places are latitudes, odd ones longitudes. Up to 540 degrees are let through, so an area
  // across the 180th meridian can run from 170 to 190. Text that is no number becomes `NaN`, which
  // fails the comparison.
  const isOnEarth = numbers.every((degrees, i) => Math.abs(degrees) <= (i % 2 ? 540 : 90));
  if (numbers.length === count && isOnEarth) return numbers;
  throw new RequestError(400, `Expected ${count} numbers, latitudes and longitudes in turn, got "${text}"`);
}

function readSection({ query }: SandboxRequest): Section {
  // A size that is missing, zero or no number becomes 280; others are held between 16 and 1024.
  const size = Math.min(Math.max(Math.round(Number(query.get('size')) || usualSize), 16), largestSize);
  if (!query.has('bbox')) {
    const [lat, lon] = readNumbers(query.get('c'), 2) as [number, number];
    const zoom = Math.min(Math.max(Math.round(Number(query.get('z')) || 10), 0), highestZoom);
    return { middle: projectPlace(lat, lon), zoom, size };
  }
  const [south, west, north, east] = readNumbers(query.get('bbox'), 4) as [number, number, number, number];
  // Corners go in as north-west and south-east, since `fitSection` wants left and top first.
  return fitSection(projectPlace(north, west), projectPlace(south, east), size);
}

/** The closest section that shows the area between two corners. */
export function fitSection([left, top]: Point, [right, bottom]: Point, size: number): Section {
  // The least span keeps a single point from dividing by zero.
  const span = Math.max(right - left, bottom - top, 1e-6);
  // At zoom z the world is 256 * 2 ** z wide in the size asked for. Size 280 and span 0.01 give
  // log2(109.4) = 6.77, so zoom 6, where the area takes 164 of the 280. Rounding up would cut it
  // off.
  const zoom = Math.min(Math.max(Math.floor(Math.log2(size / 256 / span)), 0), highestZoom);
  return { middle: [(left + right) / 2, (top + bottom) / 2], zoom, size };
}

/** The section's picture, and where a point lies in it. */
export async function drawSection({ middle, zoom, size }: Section) {
  // Twice as dense as the size asked for, since phones show it so.
  const canvas = createCanvas(size * 2, size * 2);
  const context = canvas.getContext('2d');
  const count = 2 ** zoom;
  // Left edge in canvas pixels of the whole world. The canvas is twice `size` wide, so half of it
  // is `size`.
  const left = middle[0] * count * tileSize - size;
  const top = middle[1] * count * tileSize - size;
  for (let x = Math.floor(left / tileSize); x * tileSize < left + size * 2; x++) {
    for (let y = Math.floor(top / tileSize); y * tileSize < top + size * 2; y++) {
      // Beyond the poles there are no tiles, and the canvas stays empty there.
      if (y < 0 || y >= count) continue;
      // Columns go round the world: -1 of 8 becomes 7. The remainder is taken twice because `%`
      // keeps the minus sign. Drawing below uses the unwrapped x, so the tile lands beside its
      // neighbour.
      const view = { z: zoom, x: ((x % count) + count) % count, y, size: tileSize };
      const tile = await loadImage(await runInWorker('drawLandscape', x + y, 'outdoor', view));
      context.drawImage(tile, x * tileSize - left, y * tileSize - top);
    }
  }
  // Does not wrap either, so a point with a share above 1 lands east of the map's seam, as lines
  // across the 180th meridian need.
  const toPixel = ([x, y]: Point): Point => [x * count * tileSize - left, y * count * tileSize - top];
  return { canvas, toPixel };
}

/** Small pictures of the outdoor map around a place (`c`, `z`, `size`) or of an area (`bbox`: south, west, north, east). */
export const staticMaps: Role = () => {
  const getPicture = createTileStore(16 * 1024 * 1024);

  return {
    'GET /imaker/map': async (request) => {
      const section = readSection(request);
      // Keyed by the section after defaults and limits, so requests that differ only in wording
      // share one picture.
      const body = await getPicture(JSON.stringify(section), async () =>
        (await drawSection(section)).canvas.encode('jpeg', 85),
      );
      return { body, type: 'image/jpeg', maxAgeSeconds: 86_400 };
    },
  };
};

/*
 * Prepares the weather that the pictures of companion apps show: slots for hours and days, a map,
 * and radar frames over it. All values come from weatherAt, the sandbox's computed weather, so
 * they agree with each other. The work happens while the module loads, and importers wait for it.
 * The landscape has to be ready before the radar frames, which are drawn on it.
 */
import '../../../sandbox/server/setBuildConstants.ts';
import { createCanvas, loadImage, type Image } from '@napi-rs/canvas';
import { colors } from '../../../core/catalogue/colors.ts';
import { drawLandscape } from '../../../sandbox/maps/drawLandscape.ts';
import { findIcon } from '../../../sandbox/world/products/forecastColumns.ts';
import { hourMs } from '../../../sandbox/world/atmosphere/systems.ts';
import { weatherAt } from '../../../sandbox/world/weatherAt.ts';

export interface Slot {
  name: string;
  icon: Image;
  /** °C */
  temperature: number;
  /** kt */
  wind: number;
  direction: number;
  /** hPa */
  pressure: number;
}

export const town = { name: 'Amsterdam', airport: 'EHAM', lat: 52.37, lon: 4.9 };
/**
 * Spans 0 to 11.25° east and about 48.9 to 55.8° north, so the town lies on it.
 */
const tile = { z: 5, x: 16, y: 10, size: 512 };
const dayMs = 24 * hourMs;

function readCode(ts: number): number {
  const weather = weatherAt({ ...town, ts });
  return findIcon(weather, weather.rain, 0);
}

const countTo = (length: number) => Array.from({ length }, (_, index) => index);

/** Of a summer's mornings, the one with the most changeable weather ahead. */
const morning = countTo(90)
  .map((day) => Date.UTC(2026, 5, 1 + day, 7))
  .map((ts) => ({
    ts,
    variety: [3 * hourMs, dayMs].reduce(
      (sum, step) => sum + new Set(countTo(4).map((i) => readCode(ts + i * step))).size,
      0,
    ),
  }))
  .reduce((best, other) => (other.variety > best.variety ? other : best)).ts;

/**
 * Turns kelvin, m/s and Pa into the units of Slot: 292.15 becomes 19 °C, 5 becomes 10 kt and
 * 101325 becomes 1013 hPa. The direction is rounded to tens, so north can come out as 0 or as 360.
 */
async function readSlot(ts: number, format: Intl.DateTimeFormatOptions): Promise<Slot> {
  const { temperature, windSpeed, windDirection, pressure } = weatherAt({ ...town, ts });
  return {
    name: new Date(ts).toLocaleString('en-GB', { ...format, timeZone: 'Europe/Amsterdam' }),
    icon: await loadImage(new URL(`../../../img/icons7/png_56@2x/${readCode(ts)}.png`, import.meta.url)),
    temperature: Math.round(temperature - 273.15),
    wind: Math.round(windSpeed * 1.944),
    direction: Math.round(windDirection / 10) * 10,
    pressure: Math.round(pressure / 100),
  };
}

/**
 * The morning is 7:00 UTC, which is 9:00 in Amsterdam's summer, so the slots run from 09:00 to
 * 21:00.
 */
export const hours = await Promise.all(
  countTo(5).map((i) => readSlot(morning + i * 3 * hourMs, { timeStyle: 'short' })),
);
/**
 * Five hours after the morning's start, so each day is shown by its weather at 14:00 local time.
 */
export const days = await Promise.all(
  countTo(5).map((i) => readSlot(morning + 5 * hourMs + i * dayMs, { weekday: 'short' })),
);

export const landscape = await loadImage(await drawLandscape('photo', tile));

/**
 * Samples the tile row by row in size × size points, so a result's index tells its pixel.
 */
function readRain(ts: number, size: number): number[] {
  return countTo(size * size).map((pixel) => {
    const [x, y] = [tile.x + (pixel % size) / size, tile.y + pixel / size / size].map(
      (value) => value / 2 ** tile.z,
    );
    // Undoes the Web Mercator projection: y = 10/32, the tile's upper edge, gives about 55.8°.
    const lat = (Math.atan(Math.sinh(Math.PI * (1 - 2 * y!))) * 180) / Math.PI;
    return weatherAt({ lat, lon: x! * 360 - 180, ts }).rain;
  });
}

/**
 * Shared by the radar and the choice of its time, so what counts as rain there is also drawn.
 */
const leastRain = 0.15;

async function drawRadar(ts: number): Promise<Image> {
  const size = 128;
  const echoes = createCanvas(size, size).getContext('2d');
  const image = echoes.createImageData(size, size);
  readRain(ts, size).forEach((perHour, pixel) => {
    if (perHour < leastRain) return;
    // Converts the rain rate to radar reflectivity in dBZ by the Marshall-Palmer relation: a rate
    // of 1 gives 10 × log10(200), about 23.
    const [red, green, blue] = colors.radar.RGBA(10 * Math.log10(200 * perHour ** 1.6));
    // Light rain is more transparent: 0.15 gives an opacity of 90 of 255, and from about 0.38 on
    // it stays at 230. Skipped pixels remain clear.
    image.data.set([red, green, blue, Math.min(230, 600 * perHour)], 4 * pixel);
  });
  // putImageData replaces pixels instead of blending them, so the echoes get a canvas of their
  // own, which is then drawn over the landscape, enlarged from 128 to 512.
  echoes.putImageData(image, 0, 0);
  const canvas = createCanvas(tile.size, tile.size);
  for (const layer of [landscape, echoes.canvas])
    canvas.getContext('2d').drawImage(layer, 0, 0, tile.size, tile.size);
  return loadImage(canvas.toBuffer('image/png'));
}

/** The time at which it rains on about a third of the map. */
const showery = countTo(40)
  .map((step) => morning + step * 6 * hourMs)
  .map((ts) => ({ ts, miss: Math.abs(readRain(ts, 12).filter((rain) => rain > leastRain).length - 48) }))
  .reduce((best, other) => (other.miss < best.miss ? other : best)).ts;

/**
 * Six frames half an hour apart, from the chosen time to two and a half hours later.
 */
export const radarFrames = await Promise.all(
  countTo(6).map((step) => drawRadar(showery + (step * hourMs) / 2)),
);

/*
 * Paints a JPEG of an invented landscape under the weather at a place and time. The weather is
 * first reduced to the colours of the light, and then the layers go on from back to front: sky,
 * ridges, water, lamps and falling rain or snow. Each layer covers the ones before it, so their
 * order matters. Shapes are drawn from hashes of the seed, and sizes scale with the picture, so
 * the view keeps its composition at any width.
 */
import { createCanvas, type SKRSContext2D } from '@napi-rs/canvas';
import { hashNumber } from '../world/noise';
import { landShareAt } from '../world/terrain';
import { weatherAt, type Weather } from '../world/weatherAt';

type Colour = [number, number, number];

/**
 * Limits the share to 0 to 1, so callers may pass sums that overshoot without leaving the range
 * between the two colours.
 */
const mix = (first: Colour, second: Colour, share: number): Colour =>
  first.map((value, i) => value + (second[i]! - value) * Math.min(Math.max(share, 0), 1)) as Colour;
const css = (colour: Colour, alpha = 1) => `rgba(${colour.map(Math.round).join()},${alpha})`;

const black: Colour = [6, 9, 18];
const overcast: Colour = [176, 184, 194];

interface Light {
  zenith: Colour;
  horizon: Colour;
  /** 0 at night, 1 by day. */
  day: number;
}

function findLight({ sun, clouds }: Weather): Light {
  // Twilight runs from a sun of -0.16 to one of 0.14; at -0.01 it is half day.
  const day = Math.min(Math.max((sun + 0.16) / 0.3, 0), 1);
  // The glow on the horizon peaks with the sun at 0.02 and is gone 0.14 to either side. A full
  // cover of clouds leaves 30% of it.
  const glow = Math.max(1 - Math.abs(sun - 0.02) / 0.14, 0) * (1 - 0.7 * clouds);
  const zenith = mix(mix([70, 128, 200], overcast, clouds * 0.85), black, 1 - day);
  const horizon = mix(
    mix(mix([190, 214, 236], overcast, clouds * 0.8), black, 0.93 - day * 0.93),
    [255, 156, 92],
    glow * 0.8,
  );
  return { zenith, horizon, day };
}

function drawSky(
  context: SKRSContext2D,
  width: number,
  height: number,
  seed: number,
  weather: Weather,
  light: Light,
) {
  // The gradient ends at three quarters of the height; below that the colour of the horizon runs
  // on.
  const sky = context.createLinearGradient(0, 0, 0, height * 0.75);
  sky.addColorStop(0, css(light.zenith));
  sky.addColorStop(1, css(light.horizon));
  context.fillStyle = sky;
  context.fillRect(0, 0, width, height);
  if (light.day < 0.2 && weather.clouds < 0.6) {
    context.fillStyle = 'rgba(255,255,255,0.75)';
    for (let i = 0; i < 70; i++) {
      const size = (0.4 + hashNumber(seed, i, 3)) * (width / 700);
      context.fillRect(hashNumber(seed, i, 1) * width, hashNumber(seed, i, 2) * height * 0.6, size, size);
    }
  }
  const lit = mix(mix([252, 253, 255], [150, 158, 170], weather.lowClouds), black, 0.88 - light.day * 0.88);
  // The blur turns hard ellipses into clouds. It belongs to the context and would soften all later
  // layers too, hence the reset at the end.
  context.filter = `blur(${width / 55}px)`;
  const count = Math.round(weather.clouds * 34);
  for (let i = 0; i < count; i++) {
    // Centres may lie up to a tenth of the width outside the picture, so that clouds are also cut
    // by its edges.
    const [x, y] = [hashNumber(seed, i, 5) * 1.2 - 0.1, hashNumber(seed, i, 6) * 0.5];
    const size = 0.06 + hashNumber(seed, i, 7) * 0.13;
    context.fillStyle = css(mix(lit, light.horizon, y), 0.5 + weather.clouds * 0.35);
    context.beginPath();
    context.ellipse(x * width, y * height, size * width * 1.3, size * height * (0.35 + y), 0, 0, 2 * Math.PI);
    context.fill();
  }
  context.filter = 'none';
}

/** A ridge from side to side; the farther, the paler. */
function drawRidge(
  context: SKRSContext2D,
  width: number,
  height: number,
  seed: number,
  base: number,
  rise: number,
  colour: Colour,
) {
  context.beginPath();
  context.moveTo(0, height);
  for (let x = 0; x <= width; x += width / 160) {
    const at = x / width;
    // Five waves of rising frequency and falling strength give a broad outline with fine teeth;
    // the seed shifts each of them.
    const up = [1, 2.3, 5.1, 11, 23].reduce(
      (sum, waves, i) => sum + Math.sin(at * waves * 4 + hashNumber(seed, i) * 6.3) / (i + 1) ** 1.25,
      0,
    );
    // y grows downwards, so the rise is subtracted from the base.
    context.lineTo(x, height * (base - rise * (0.5 + up * 0.28)));
  }
  context.lineTo(width, height);
  context.closePath();
  context.fillStyle = css(colour);
  context.fill();
}

function drawFall(context: SKRSContext2D, width: number, height: number, seed: number, weather: Weather) {
  if (weather.rain < 0.08) return;
  const isSnow = weather.snowfall > weather.rain / 2;
  // A rain of 2 gives 240 drops; the cap of 500 is reached at about 4.9.
  const count = Math.min(60 + weather.rain * 90, 500);
  context.strokeStyle = context.fillStyle = isSnow ? 'rgba(255,255,255,0.75)' : 'rgba(220,230,240,0.28)';
  context.lineWidth = width / 900;
  for (let i = 0; i < count; i++) {
    const [x, y] = [hashNumber(seed, i, 11) * width, hashNumber(seed, i, 12) * height];
    context.beginPath();
    if (isSnow) context.arc(x, y, (0.6 + hashNumber(seed, i, 13)) * (width / 600), 0, 2 * Math.PI);
    else {
      context.moveTo(x, y);
      context.lineTo(x - width * 0.006, y + height * 0.06);
    }
    if (isSnow) context.fill();
    else context.stroke();
  }
}

/** What a camera at a place sees: a made-up view under the weather of the sample world. */
export function drawWebcam(
  place: { lat: number; lon: number; seed: number },
  ts: number,
  width: number,
): Promise<Buffer> {
  const { lat, lon, seed } = place;
  const height = Math.round((width * 9) / 16);
  const canvas = createCanvas(width, height);
  const context = canvas.getContext('2d');
  const weather = weatherAt({ lat, lon, ts });
  const light = findLight(weather);
  // Only the sky gets a seed that changes every ten minutes: clouds move on while the land keeps
  // its shape.
  drawSky(context, width, height, seed + Math.floor(ts / 600_000), weather, light);

  const haze = mix(light.horizon, overcast, weather.fog * 0.8);
  const clearness = Math.min(weather.visibility / 25_000, 1);
  const ground: Colour =
    weather.snowDepth > 1 ? [226, 232, 240] : weather.temperature > 281 ? [74, 104, 58] : [104, 98, 74];
  const shine = 0.12 + 0.88 * light.day;
  // Higher places get higher ridges: 0.1 of the height at sea level, 0.22 at 1300 m, 0.34 from
  // 2600 m.
  const rise = 0.1 + Math.min(weather.elevation / 2600, 1) * 0.24;
  // From the farthest ridge to the nearest, each hiding the foot of the one before. In clear air
  // the farthest takes about 32% of the ground's colour and the nearest 95%; haze makes up the
  // rest.
  [0.72, 0.79, 0.88].forEach((base, i) => {
    const near = (i + 1) / 3;
    const colour = mix(haze, mix(black, ground, shine), near * (0.35 + 0.6 * clearness));
    drawRidge(context, width, height, seed + i * 17, base, rise * (1.15 - near * 0.75), colour);
  });
  // Looks for sea or lake a little to the north, east and south; one such point with little land
  // is enough for a strip of water at the bottom.
  if (
    landShareAt(lat + 0.12, lon) < 0.4 ||
    landShareAt(lat, lon + 0.15) < 0.4 ||
    landShareAt(lat - 0.12, lon) < 0.4
  ) {
    const water = context.createLinearGradient(0, height * 0.82, 0, height);
    water.addColorStop(0, css(mix(light.horizon, [60, 96, 128], 0.35)));
    water.addColorStop(1, css(mix(light.zenith, [18, 40, 62], 0.6)));
    context.fillStyle = water;
    context.fillRect(0, height * 0.82, width, height);
  }
  // Lamps lie in a band from 80% to 92% of the height, and so over the near ridges and the edge of
  // any water.
  if (light.day < 0.5) {
    context.fillStyle = 'rgba(255,206,120,0.9)';
    for (let i = 0; i < 46; i++) {
      const size = width / 420;
      context.fillRect(
        hashNumber(seed, i, 8) * width,
        height * (0.8 + hashNumber(seed, i, 9) * 0.12),
        size,
        size,
      );
    }
  }
  drawFall(context, width, height, seed, weather);
  return canvas.encode('jpeg', 82);
}

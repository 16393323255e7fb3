/*
 * Paints the sky from back to front: a gradient, stars at night, the sun with its halo, then
 * clouds that cover them all. The clouds are computed pixel by pixel on a layer of their own from
 * layered noise, and the cloud cover sets the level above which noise becomes cloud. Their
 * patterns depend on place, seed and time alone, with no state kept between pictures, so frames
 * may be drawn in any order and still follow each other.
 */
import { createCanvas } from '@napi-rs/canvas';
import { hashNumber } from '../world/noise';
import { weatherAt } from '../world/weatherAt';
import {
  css,
  fillGradient,
  horizonY,
  mix,
  night,
  sunset,
  toShare,
  viewHeight,
  viewWidth,
  type Shot,
} from './light';

const hourMs = 3_600_000;
/** Each pattern of clouds grows for so long, and fades as long while the next one grows. */
const growthMs = 5 * hourMs;
/** Far slower than real clouds, which would cross the picture between two frames. */
const driftPerHour = 0.05;

const lattice = Float32Array.from({ length: 64 * 64 }, (_, i) => hashNumber(i, 31) - 0.5);

/**
 * Blends the four lattice points around a place. The eased shares are flat at both ends, so no
 * creases show along the lattice, and the masks repeat it every 64 steps, also below zero: column
 * -1 reads 63.
 */
function readNoise(x: number, y: number): number {
  const [column, row] = [Math.floor(x), Math.floor(y)];
  const [across, down] = [x - column, y - row];
  const [right, lower] = [across * across * (3 - 2 * across), down * down * (3 - 2 * down)];
  const [x0, x1, y0, y1] = [column & 63, (column + 1) & 63, (row & 63) * 64, ((row + 1) & 63) * 64];
  const top = lattice[y0 + x0]! + (lattice[y0 + x1]! - lattice[y0 + x0]!) * right;
  const bottom = lattice[y1 + x0]! + (lattice[y1 + x1]! - lattice[y1 + x0]!) * right;
  return top + (bottom - top) * lower;
}

/** The two patterns that are in the sky at a time. Each travels with the wind of its best hour; the camera faces the equator. */
function listPatterns({ lat, lon, seed, ts }: Shot) {
  const older = Math.floor(ts / growthMs);
  // A pattern's weight is 1 at its best hour and 0 five hours before and after, so one can be
  // swapped for the next unseen. Two hours past the older one's best hour the weights are 0.81 and
  // 0.59; their squares add up to 1, which keeps the contrast steady.
  return [older, older + 1].map((number) => {
    const ageMs = ts - number * growthMs;
    // The wind is read at the pattern's best hour, not at `ts`: a changing wind times the age
    // would make the clouds jump.
    const { windEast, windNorth } = weatherAt({ lat, lon, ts: number * growthMs });
    const way = (ageMs / hourMs) * driftPerHour * Math.sign(lat);
    return {
      x: hashNumber(seed, number, 1) * 64 + windEast * way,
      y: hashNumber(seed, number, 2) * 64 + windNorth * way,
      weight: Math.cos((Math.PI / 2) * (ageMs / growthMs)),
    };
  });
}

function drawClouds(shot: Shot, pictureWidth: number) {
  const { context, weather, light } = shot;
  if (weather.clouds < 0.03) return;
  // Each pixel takes ten noise reads, so the layer stays at 320 by 128 at most and is stretched
  // when drawn.
  const width = Math.min(pictureWidth, 320);
  const height = Math.round(((horizonY + 4) * width) / viewWidth);
  const layer = createCanvas(width, height);
  const image = layer.getContext('2d').createImageData(width, height);
  const patterns = listPatterns(shot);
  // Full cover puts the edge at -0.53, half cover at -0.055; noise above it turns opaque within
  // 0.22.
  const edge = 0.42 - 0.95 * weather.clouds;
  const opacity = 0.45 + 0.55 * toShare(2 * Math.max(weather.lowClouds, weather.middleClouds));
  const brightness = 0.13 + 0.87 * light.day;
  const lit = mix(
    mix(night, mix([255, 255, 255], [205, 210, 218], light.gloom), brightness),
    sunset,
    light.glow * 0.7,
  );
  const shaded = mix(
    night,
    mix([160, 172, 192], [92, 100, 114], light.gloom * 0.5 + weather.rain / 3),
    brightness,
  );

  for (let row = 0; row < height; row++) {
    // The clouds lie in a plane overhead: towards the horizon they are farther, smaller and paler.
    const distance = 1 / (1.22 - row / height);
    const haze = (row / height) ** 3 * 0.85;
    const [thin, thick] = [mix(lit, light.horizon, haze), mix(shaded, light.horizon, haze)];
    for (let column = 0; column < width; column++) {
      let value = 0;
      for (const { x, y, weight } of patterns) {
        const [across, ahead] = [(column / width - 0.5) * distance * 3 + x, distance * 2.6 + y];
        for (let scale = 1; scale < 20; scale *= 2.1) {
          value += (weight / scale) * readNoise(across * scale, ahead * scale);
        }
      }
      // Shading starts no lower than -0.4, so an overcast sky keeps some lighter patches.
      const depth = toShare((value - Math.max(edge, -0.4)) * 1.3);
      const at = (row * width + column) * 4;
      for (let i = 0; i < 3; i++) image.data[at + i] = thin[i]! + (thick[i]! - thin[i]!) * depth;
      image.data[at + 3] = 255 * opacity * toShare((value - edge) * 4.5);
    }
  }
  // Writing pixels replaces what is there and ignores the scale, hence the detour over a layer
  // that drawImage can blend. Its lower edge at 64 lies behind the farthest ridge.
  layer.getContext('2d').putImageData(image, 0, 0);
  context.drawImage(layer, 0, 0, viewWidth, horizonY + 4);
}

function drawSun({ context, lat, lon, ts, weather, light }: Shot) {
  // Solar time from the longitude alone; the second remainder keeps it positive for times before
  // 1970. At 9:00 UTC and 30° east it is -1, which puts the sun 13 units left of the middle in the
  // north.
  const hoursFromNoon = ((((ts / hourMs + lon / 15) % 24) + 24) % 24) - 12;
  const [x, y] = [viewWidth / 2 + hoursFromNoon * 13 * Math.sign(lat), horizonY - 6 - weather.sun * 130];
  const colour = mix([255, 252, 236], sunset, light.glow * 0.6);
  const strength = toShare((weather.sun + 0.12) * 8) * (1 - 0.85 * light.gloom);
  const halo = context.createRadialGradient(x, y, 0, x, y, 50);
  for (const [stop, alpha] of [
    [0.035, 1],
    [0.07, 0.5],
    [0.3, 0.18],
    [1, 0],
  ] as const) {
    halo.addColorStop(stop, css(colour, alpha * strength));
  }
  context.fillStyle = halo;
  context.fillRect(x - 50, y - 50, 100, 100);
}

export function drawSky(shot: Shot, pictureWidth: number): void {
  const { context, seed, light } = shot;
  fillGradient(context, 0, horizonY, css(light.zenith), css(light.horizon));
  context.fillRect(0, 0, viewWidth, viewHeight);
  // Stars fade out as day nears 0.25, where their opacity reaches 0 and the loop stops running.
  for (let i = 0; i < 110 && light.day < 0.25; i++) {
    const size = 0.12 + hashNumber(seed, i, 3) ** 3 * 0.22;
    context.fillStyle = css([255, 255, 255], (0.9 - light.day * 3.6) * (1 - light.gloom));
    context.fillRect(hashNumber(seed, i, 1) * viewWidth, hashNumber(seed, i, 2) * horizonY, size, size);
  }
  drawSun(shot);
  drawClouds(shot, pictureWidth);
}

/*
 * Builds one webcam picture: it reads the weather of the place and time, derives the light from
 * it, and hands both on in one shot to the painters of sky, land and rain or snow. They share a
 * single context and paint over each other, so their order matters.
 */
import { createCanvas } from '@napi-rs/canvas';
import { hashNumber } from '../world/noise';
import { weatherAt } from '../world/weatherAt';
import { drawLand } from './drawLand';
import { drawSky } from './drawSky';
import type { Viewpoint } from './findScenery';
import { css, findLight, viewHeight, viewWidth, type Shot } from './light';

function drawFall({ context, lat, ts, weather, light }: Shot) {
  if (weather.rain < 0.05) return;
  const isSnow = weather.snowfall > weather.rain / 2;
  // Drops are scattered anew each minute, whatever the camera.
  const minute = Math.floor(ts / 60_000);
  const slant = Math.min(Math.max((-Math.sign(lat) * weather.windEast) / 4, -3), 3);
  context.strokeStyle = css([236, 242, 250], (isSnow ? 0.8 : 0.3) * (0.35 + 0.65 * light.day));
  context.lineWidth = isSnow ? 0.45 : 0.14;
  context.lineCap = 'round';
  context.beginPath();
  for (let i = 0; i < Math.min(90 + weather.rain * 160, 600); i++) {
    const [x, y] = [hashNumber(minute, i, 11) * viewWidth, hashNumber(minute, i, 12) * viewHeight];
    const length = isSnow ? 0.06 : 1;
    context.moveTo(x, y);
    // Rain falls in streaks 5 units high, while a flake is so short that the round caps make it a
    // dot.
    context.lineTo(x + slant * length, y + 5 * length);
  }
  context.stroke();
}

/** What a camera at a place sees: a made-up view under the weather of the sample world. */
export function drawWebcam(place: Viewpoint, ts: number, width: number): Promise<Buffer> {
  const canvas = createCanvas(width, Math.round((width * viewHeight) / viewWidth));
  const context = canvas.getContext('2d');
  // The height was rounded, so it gets a scale of its own: a width of 250 gives 141 rows, which
  // the 90 units then fill exactly.
  context.scale(width / viewWidth, canvas.height / viewHeight);
  const weather = weatherAt({ lat: place.lat, lon: place.lon, ts });
  const shot = { ...place, context, ts, weather, light: findLight(weather) };
  drawSky(shot, width);
  drawLand(shot);
  drawFall(shot);
  return canvas.encode('jpeg', 84);
}

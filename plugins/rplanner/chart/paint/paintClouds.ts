import { utils } from '@kovraCore';
import { GridSampler } from '../../../shared/forecast/forecast-table/index';
import { readField } from '../../model/forecastRecord';
import { getLevelY, levelAltitudes, topAltitude, type Chart } from '../createChart';

const fullAlpha = 192;
const topAlpha = 10;

/** From 0 to 1, by the humidity in per cent and the altitude, whatever the chart shows: higher up clouds need more. */
function getDensity(humidity: number, altitude: number): number {
  const share = altitude / topAltitude;
  const excess = utils.clamp((humidity - 60 - 10 * share) * (0.025 + 0.013 * share), 0, 1);
  return excess ** (4 + 2 * share) * (1 - 0.8 * share ** 0.7);
}

/** By how much a cloud is darker than white, in a few steps. */
function getGreyStep(density: number): number {
  const level = Math.floor(utils.clamp(density * 160, 0, 159));
  return Math.min(24 * ((level + 12) >> 4), 159);
}

/** The clouds that the humidity of the levels (hPa, from the ground up) stands for; `dimClouds` lightens them. */
export function paintClouds(
  ctx: CanvasRenderingContext2D,
  chart: Chart,
  levels: number[],
  dimClouds: boolean,
): void {
  const { forecast, w, columns, groundY, rpY } = chart;
  const clear = new Float32Array(columns);
  // A lower chart ends inside its highest clouds.
  const topY = Math.round(rpY.get(topAltitude));
  const ys = [groundY, ...levels.map((level) => getLevelY(chart, level)), topY];
  const densities = levels.map((level) => {
    const humidities = readField(forecast!, `rh-${level}h`);
    return clear.map((_, column) => getDensity(humidities[column] ?? 0, levelAltitudes[level]!));
  });
  const sampler = new GridSampler([clear, ...densities, clear], columns, w, getGreyStep);
  const greys = new Uint8Array(w);
  const image = new ImageData(w, groundY);
  const fadeY = getLevelY(chart, 700);

  for (let lower = 0; lower < ys.length - 1; lower++) {
    const [top, bottom] = [ys[lower + 1]!, ys[lower]!];
    for (let y = Math.max(top, 0); y < bottom; y++) {
      sampler.readClasses(lower, (y - top) / (bottom - top), greys, 0);
      const alpha = utils.lerp(topAlpha, fullAlpha, Math.min((y - topY) / (fadeY - topY), 1));
      for (let x = 0, at = 4 * y * w; x < w; x++, at += 4) {
        if (!greys[x]) continue;
        image.data[at] = image.data[at + 1] = image.data[at + 2] = 255 - greys[x]!;
        image.data[at + 3] = alpha;
      }
    }
  }

  const layer = Object.assign(document.createElement('canvas'), { width: w, height: groundY });
  utils.getChartContext(layer)!.putImageData(image, 0, 0);
  ctx.globalAlpha = dimClouds ? 0.7 : 1;
  ctx.drawImage(layer, 0, 0);
  ctx.globalAlpha = 1;
}

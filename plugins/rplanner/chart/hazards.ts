import { readField } from '../model/forecastRecord';
import { getColumnX, readTerrain, type Chart } from './createChart';

const bowl = 'M-5 0A5 5 0 0 0 5 0';
const peak = 'M-5 4H-3L0 -1L3 4H5';

/** From the worst down: the index from which a sign stands, its colour and its path. */
type Classes = [from: number, color: string, path: string][];

const icingClasses: Classes = [
  [55, 'rgb(55,68,186)', `${bowl}M-2 1V9M0 1V9M2 1V9`],
  [35, 'rgb(57,129,207)', `${bowl}M-1 1V9M1 1V9`],
  [30, 'rgb(89,176,228)', `${bowl}M0 1V9`],
];

const turbulenceClasses: Classes = [
  [79, 'rgb(154,13,81)', peak],
  [44, 'rgb(172,89,0)', peak],
  [20, 'rgb(130,174,46)', peak],
];

const classify = (classes: Classes, index?: number | null) => classes.find(([from]) => (index ?? 0) >= from);

/** The signs of a pressure level; where there is both, icing hides turbulence. */
export function listHazards(chart: Chart, level: number, showTurbulence: boolean) {
  const forecast = chart.forecast!;
  const icing = readField(forecast, `icing-${level}h`);
  const turbulence = showTurbulence ? readField(forecast, `turbulence-${level}h`) : [];
  return forecast.distances.flatMap((_, column) => {
    const found = classify(icingClasses, icing[column]) ?? classify(turbulenceClasses, turbulence[column]);
    return found ? [{ x: getColumnX(chart, column), color: found[1], path: found[2] }] : [];
  });
}

/** Metres above the sea at each column, null where nothing is known; the forecast tells them above the terrain. */
export function readFreezingAltitudes(chart: Chart): (number | null)[] {
  const terrain = readTerrain(chart);
  if (!chart.forecast || !terrain) return [];
  return readField(chart.forecast, 'deg0').map((aboveTerrain, column) =>
    aboveTerrain === null ? null : aboveTerrain + terrain[column]!,
  );
}

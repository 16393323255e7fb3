/** The levels that a forecast may have columns for, from the ground up. */
// prettier-ignore
export const knownPressureLevels = [
  'surface', '1060h', '1040h', '1020h', '1000h', '980h', '975h', '960h', '950h', '940h', '925h', '920h',
  '900h', '880h', '875h', '860h', '850h', '840h', '820h', '800h', '780h', '760h', '750h', '740h', '720h',
  '700h', '680h', '660h', '650h', '640h', '620h', '600h', '580h', '560h', '550h', '540h', '520h', '500h',
  '480h', '460h', '450h', '440h', '420h', '400h', '380h', '360h', '350h', '340h', '320h', '300h', '280h',
  '260h', '250h', '240h', '220h', '200h', '180h', '160h', '150h', '140h',
];

/** Pressure of a level in hPa; the surface lies below all others. */
export function levelToPressure(level: string): number {
  return level === 'surface' ? Infinity : parseInt(level, 10);
}

/** The known levels above the surface, from the ground up. */
export function sortedPressureLevels(levels: readonly string[] = []): string[] {
  return levels
    .filter((level) => level !== 'surface' && knownPressureLevels.includes(level))
    .sort((a, b) => levelToPressure(b) - levelToPressure(a));
}

const standardPressure = 1013.25;
const standardExponent = 0.1903;
const standardHeight = 44330;

/** Height of a pressure in the standard atmosphere, in m. */
export function pressureToAltitude(pressure: number, seaLevelPressure = standardPressure): number {
  return standardHeight * (1 - (pressure / seaLevelPressure) ** standardExponent);
}

export function altitudeToPressure(altitude: number): number {
  return standardPressure * (1 - altitude / standardHeight) ** (1 / standardExponent);
}

/** Height above the ground and its place in the charts, in per cent. The air near the ground gets more room. */
const chartScale = [
  [0, 0],
  [300, 10],
  [5500, 70],
  [13000, 100],
] as const;

function interpolate(value: number, from: 0 | 1, to: 0 | 1): number {
  const last = chartScale.at(-1)!;
  if (value <= 0) return 0;
  if (value >= last[from]) return last[to];
  const upper = chartScale.findIndex((stop) => value <= stop[from]);
  const [a, b] = [chartScale[upper - 1]!, chartScale[upper]!];
  return a[to] + ((value - a[from]) / (b[from] - a[from])) * (b[to] - a[to]);
}

/** Where a height above sea level lies in a chart that begins at the ground. */
export function heightToChartPercent(height: number, ground: number): number {
  return interpolate(height - ground, 0, 1);
}

/** The height above the ground at a place in the chart. */
export function chartPercentToHeight(percent: number): number {
  return interpolate(percent, 1, 0);
}

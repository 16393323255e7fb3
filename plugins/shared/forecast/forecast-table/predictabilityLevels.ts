export type PredictabilityLevel = 'high' | 'medium' | 'low' | 'veryLow';

/** From the surest down: the first whose threshold a value reaches is its level. */
export const predictabilityLevels: readonly {
  threshold: number;
  level: PredictabilityLevel;
  color: string;
}[] = [
  { threshold: 75, level: 'high', color: '#007b07' },
  { threshold: 50, level: 'medium', color: '#d7b300' },
  { threshold: 25, level: 'low', color: '#f95700' },
  { threshold: 0, level: 'veryLow', color: '#d3000b' },
];

/** The confidence in tens of per cent and the level that it belongs to. */
export function getPredictability(percent: number) {
  const rounded = Math.round(percent / 10) * 10;
  const entry =
    predictabilityLevels.find(({ threshold }) => rounded >= threshold) ?? predictabilityLevels.at(-1)!;
  return { ...entry, text: `${rounded}%` };
}

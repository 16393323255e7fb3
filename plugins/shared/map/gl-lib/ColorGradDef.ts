/** How the tiles of a layer mark cells without data. */
export const NoDataMark = { none: 0, alpha: 1, blue: 2 } as const;

/** How the values of a layer are spread over the 256 entries of a gradient. */
export interface ColorGradDef {
  flags: (typeof NoDataMark)[keyof typeof NoDataMark];
  min: number;
  max: number;
  /** The value around which entries lie densest. */
  center: number;
  /** Exponent of that curve; 0 spreads the values evenly. */
  power: number;
  /** The share of the even spread beside the curve. */
  mix: number;
}

/** Where data can be missing, entry 0 says so, and two more keep the values apart from it. */
export const getFirstEntry = ({ flags }: ColorGradDef): number => (flags === NoDataMark.none ? 0 : 3);

/** From a value to its position in the gradient: the first entry at `min`, 256 at `max`. */
export function createUnitToGrad(definition: ColorGradDef): (value: number) => number {
  const { min, max, center, power, mix } = definition;
  const first = getFirstEntry(definition);
  const span = 256 - first;
  const getEvenShare = (value: number) => (value - min) / (max - min);
  if (!power) return (value) => first + span * getEvenShare(value);

  const bend = (value: number) => Math.sign(value - center) * Math.abs(value - center) ** power;
  const [low, high] = [bend(min), bend(max)];
  return (value) =>
    first + span * (mix * getEvenShare(value) + ((1 - mix) * (bend(value) - low)) / (high - low));
}

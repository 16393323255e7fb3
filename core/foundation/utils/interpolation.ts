/**
 * Blends samples and colours, maps values between scales, converts temperatures and looks up the
 * nearest entry of a list. `lerp` and `clamp` are the basis for much of it, and both scale
 * builders pass their pair of functions through `clipScale`, which limits the results on request.
 * Nothing here keeps state or checks its input, so callers have to supply complete sample lists
 * and scales with two distinct ends.
 */
export type Rgba = [number, number, number, number];

export function lerp(a: number, b: number, t: number): number {
  return a + t * (b - a);
}

export function clamp(value: number, min: number, max: number): number {
  // The lower bound is applied last and wins if the bounds are reversed; NaN passes through.
  return Math.max(Math.min(value, max), min);
}

/** Limits an index to a list of `length` items. */
export function clamp0X(index: number, length: number): number {
  // For an empty list the bounds are 0 and -1, which gives 0, so the caller still has to check
  // that there is an element.
  return clamp(index, 0, length - 1);
}

/** Channels stay unrounded. */
export function lerpColor256<Colour extends readonly number[]>(a: Colour, b: Colour, t: number): Colour {
  // The result has as many channels as `a`, so `b` needs at least as many. Clamping matters when
  // `t` lies outside 0 to 1 and the blend overshoots.
  return a.map((channel, i) => clamp(lerp(channel, b[i]!, t), 0, 255)) as readonly number[] as Colour;
}

export function smoothstep(edge0: number, edge1: number, x: number): number {
  // Progress stops at both edges. The quintic below also has zero slope and curvature there, so
  // joins stay smooth; half-way it gives 0.125 * 4 = 0.5.
  const t = clamp((x - edge0) / (edge1 - edge0), 0, 1);
  return t * t * t * (t * (6 * t - 15) + 10);
}

/** Catmull-Rom curve from `p1` to `p2`. */
export function spline(p0: number, p1: number, p2: number, p3: number, t: number): number {
  return (
    0.5 *
    (2 * p1 +
      (p2 - p0) * t +
      (2 * p0 - 5 * p1 + 4 * p2 - p3) * t * t +
      (3 * p1 - p0 - 3 * p2 + p3) * t * t * t)
  );
}

/**
 * Runs from `B` at 0 to `C` at 1; `A` and `D` only shape the slopes, (C - A) / 2 at `B`. It is the
 * same polynomial as `spline`, ordered by powers of `t`.
 */
export function cubicHermite(A: number, B: number, C: number, D: number, t: number): number {
  const a = (-A + 3 * B - 3 * C + D) / 2;
  const b = A - (5 * B) / 2 + 2 * C - D / 2;
  const c = (C - A) / 2;
  return a * t * t * t + b * t * t + c * t + B;
}

/** Takes the 16 samples around the point, row by row. */
export function bicubicFiltering(samples: ArrayLike<number>, tx: number, ty: number): number {
  // `i` is where a row of four starts. The point lies between the second and third samples both
  // ways, so `tx` and `ty` count from sample 5.
  const row = (i: number) => cubicHermite(samples[i]!, samples[i + 1]!, samples[i + 2]!, samples[i + 3]!, tx);
  return cubicHermite(row(0), row(4), row(8), row(12), ty);
}

export interface ScaleOptions {
  domain: readonly number[];
  range: readonly number[];
  /** Keeps the results within the range and, inverted, within the domain. */
  clip?: boolean;
}

export interface Scale {
  get: (value: number) => number;
  invert: (value: number) => number;
}

function clipScale({ domain, range, clip }: ScaleOptions, scale: Scale): Scale {
  if (!clip) return scale;
  // Sorts the two ends first, because a descending range such as [100, 0] would otherwise give
  // `clamp` reversed bounds.
  const into = ([a, b]: readonly number[], value: number) => clamp(value, Math.min(a!, b!), Math.max(a!, b!));
  return {
    get: (value) => into(range, scale.get(value)),
    invert: (value) => into(domain, scale.invert(value)),
  };
}

export function scaleLinear(options: ScaleOptions): Scale {
  const [d0, d1] = options.domain as [number, number];
  const [r0, r1] = options.range as [number, number];
  // Domain [0, 50] and range [0, 200] give 4, so 20 maps to 80 and back. Equal domain ends divide
  // by zero here, equal range ends in `invert`.
  const slope = (r1 - r0) / (d1 - d0);
  return clipScale(options, {
    get: (value) => (value - d0) * slope + r0,
    invert: (value) => (value - r0) / slope + d0,
  });
}

export function scaleExponential(options: ScaleOptions): Scale {
  const [d0, d1] = options.domain as [number, number];
  const [r0, r1] = options.range as [number, number];
  // Both range ends must be nonzero and of the same sign. Domain [0, 3] and range [1, 8] give 8,
  // so 2 maps to 8 ** (2 / 3) = 4.
  const ratio = r1 / r0;
  return clipScale(options, {
    get: (value) => r0 * ratio ** ((value - d0) / (d1 - d0)),
    invert: (value) => d0 + (Math.log(value / r0) / Math.log(ratio)) * (d1 - d0),
  });
}

export function createColorGradient<Colour>(
  colours: readonly Colour[],
  values: readonly number[],
): [value: number, colour: Colour][] {
  // Pairs by position: surplus colours are ignored, and a value without one gets undefined.
  return values.map((value, i) => [value, colours[i]!]);
}

export function kelvin2c(kelvin: number): number {
  return kelvin - 273.15;
}

export function c2kelvin(celsius: number): number {
  return celsius + 273.15;
}

export function computeDewPointCelsius(humidityPercent: number, celsius: number): number {
  const a = 17.62;
  const b = 243.12;
  // The Magnus formula. The lower limit keeps the logarithm of zero humidity finite; at 100
  // percent the term vanishes and the result is the temperature itself. For 50 percent at 20
  // degrees, gamma is about 0.646 and the dew point about 9.3.
  const gamma = Math.log(clamp(humidityPercent, 0.00001, 100) / 100) + (a * celsius) / (b + celsius);
  return (b * gamma) / (a - gamma);
}

export function computeDewPointKelvin(humidityPercent: number, kelvin: number): number {
  return c2kelvin(computeDewPointCelsius(humidityPercent, kelvin2c(kelvin)));
}

/**
 * Index of the element nearest to the value in an ascending list, the later one half-way. Outside the list
 * there is none, unless `isClamped` asks for the end.
 */
export function findNearestIndex(
  values: ArrayLike<number>,
  value: number,
  isClamped = false,
): number | undefined {
  let low = 0;
  let high = values.length - 1;
  if (isClamped && high >= 0) {
    if (value < values[0]!) return 0;
    if (value > values[high]!) return high;
  }
  while (low <= high) {
    const middle = Math.floor((low + high) / 2);
    const here = values[middle]!;
    // Past the last element this is undefined, which makes the comparison below false, so the
    // search moves on and ends without a result.
    const next = values[middle + 1]!;
    if (here === value) return middle;
    // The value lies between two neighbours; the strict comparison gives a tie to the later one,
    // so 15 between 10 and 20 yields the index of 20.
    if (here < value && value < next) return value - here < next - value ? middle : middle + 1;
    if (here < value) low = middle + 1;
    else high = middle - 1;
  }
  return undefined;
}

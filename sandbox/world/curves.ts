/** 0 below 0, 1 above 1, and a soft rise between. */
export const smoothStep = (t: number): number => (t <= 0 ? 0 : t >= 1 ? 1 : t * t * (3 - 2 * t));

/** 1 at 0, falling softly to 0 at -1 and 1. */
export const softBump = (t: number): number => {
  const rest = 1 - t * t;
  return rest > 0 ? rest * rest : 0;
};

/** Length of a vector. `Math.hypot` guards against overflow and takes ten times as long. */
export const lengthOf = (east: number, north: number): number => Math.sqrt(east * east + north * north);

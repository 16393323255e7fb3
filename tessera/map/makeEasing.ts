/** Progress that starts fast and slows down; a lower linearity (at least 0.2) slows down more. */
export function makeEasing(easeLinearity?: number): (progress: number) => number {
  const power = 1 / Math.max(easeLinearity || 0.5, 0.2);
  return (progress) => 1 - (1 - progress) ** power;
}

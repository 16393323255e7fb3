const turn = 2 * Math.PI;

/** The same angle in [−π, π). */
export const angleToPiPi = (angle: number): number => angle - turn * Math.floor((angle + Math.PI) / turn);

/** The shorter way round. */
export const getShortDeltaAngle = (from: number, to: number): number => angleToPiPi(to - from);

export const linearToSmooth = (share: number): number => 0.5 + 0.5 * Math.sin(Math.PI * (share - 0.5));

/** One step towards the target: a share of the gap, and `add` more. */
export function approximateValue(value: number, target: number, share: number, add: number): number {
  const gap = Math.abs(target - value);
  const step = gap * share + add;
  return step >= gap ? target : value + Math.sign(target - value) * step;
}

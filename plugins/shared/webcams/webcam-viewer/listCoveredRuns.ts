const levels = 32;

export interface CoveredRun {
  x: number;
  width: number;
  /** Above 0, up to 1. */
  coverage: number;
}

/** The pixel columns of a bar that settled frames cover. Each frame's cell is centred under its place on the timeline. */
export function listCoveredRuns(settled: boolean[], width: number, inset: number): CoveredRun[] {
  const count = settled.length;
  const hasInset = count > 1 && width > 2 * inset;
  const step = hasInset ? (width - 2 * inset) / (count - 1) : width / count;
  const firstCentre = hasInset ? inset : step / 2;
  const findBoundary = (frame: number) =>
    frame === 0 ? 0 : frame === count ? width : firstCentre + (frame - 0.5) * step;

  const columns = new Float32Array(width);
  for (const [frame, isSettled] of settled.entries()) {
    if (!isSettled) continue;
    const [from, to] = [findBoundary(frame), findBoundary(frame + 1)];
    for (let x = Math.floor(from); x < to; x++) columns[x]! += Math.min(to, x + 1) - Math.max(from, x);
  }

  const runs: CoveredRun[] = [];
  for (const [x, share] of columns.entries()) {
    const coverage = Math.round(Math.min(share, 1) * levels) / levels;
    const last = runs.at(-1);
    if (last?.coverage === coverage) last.width++;
    else runs.push({ x, width: 1, coverage });
  }
  return runs.filter(({ coverage }) => coverage > 0);
}

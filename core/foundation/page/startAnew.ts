import { wait } from '../utils';

/** How long a page rests that is itself a new start. */
const pauseMs = 10_000;

/**
 * For a page of a former build whose code has gone, and in which nobody has begun anything. Where a cache on the way keeps
 * that page, this does not help, and must not go round in a circle.
 */
export async function startAnew(): Promise<void> {
  const [navigation] = performance.getEntriesByType('navigation') as PerformanceNavigationTiming[];
  if (navigation?.type === 'reload') await wait(pauseMs);
  location.reload();
}

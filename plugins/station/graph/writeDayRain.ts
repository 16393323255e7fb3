import { metrics } from '@kovraCore';
import { followUnits } from '../../shared/state/live-metric/index';
import { pane } from '../pane.svelte';

/** What fell on a day, in the user's unit; empty where that rounds to nothing. */
export function writeDayRain(date: string): string {
  followUnits();
  const sum = pane.precipAccumulations?.data[date] ?? 0;
  return metrics.rain.convertNumber(sum) > 0 ? metrics.rain.convertValue(sum) : '';
}

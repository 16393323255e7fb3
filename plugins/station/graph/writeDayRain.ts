import { metrics } from '@kovraCore';
import { followUnits } from '../../shared/state/live-metric/index';
import { pane } from '../pane.svelte';
import { writePrecipSum } from '../record/precipitation';

/** What fell on a day, in the user's unit; empty where that rounds to nothing. */
export function writeDayRain(date: string): string {
  followUnits();
  const sum = pane.precipAccumulations?.data[date];
  return sum && metrics.rain.convertNumber(sum.amount) > 0 ? writePrecipSum(sum) : '';
}

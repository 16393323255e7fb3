import { format, trans } from '@kovraCore';
import { keepCurrent } from '../../shared/time/ticking-now/index';
import { getModelName, type DetailState } from '../DetailState.svelte';

/** The model that shows, with its age while a newer forecast can't be had. */
export function describeSource({
  detailProduct,
  isOutdated,
  load,
}: DetailState): [label: string, name: string] {
  const name = getModelName(detailProduct);
  // While another record is expected, the age of the one that shows is not known.
  if (!isOutdated || !load.valueAt) return [trans.t.SOURCE, name];
  const age = keepCurrent(() => format.howLongAgo(load.valueAt));
  return [trans.t.OUTDATED, `${name}, ${age}`];
}

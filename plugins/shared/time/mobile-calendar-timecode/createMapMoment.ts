import { store } from '@kovraCore';
import { componentStoreAdapter } from '../../state/component-store-adapter/index';
import type { MomentStore } from './ScrolledMoment';

/** The moment of the map, for the component that is being created: before the model run it shows the run's start. */
export function createMapMoment(): MomentStore {
  const timestamp = componentStoreAdapter('timestamp');
  const findShown = (moment: number) => Math.max(moment, store.get('calendar')?.refTimeTs ?? moment);
  return {
    // Another calendar announces the time anew.
    subscribe: (run) => timestamp.subscribe((moment) => run(findShown(moment))),
    set: (moment) => timestamp.set(findShown(moment)),
  };
}

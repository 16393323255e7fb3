import { fetch, http, type StormRecord } from '@kovraCore';
import { writable } from 'svelte/store';
import { ConeRadiusTable } from './ConeRadiusTable';
import {
  stormDetailShape,
  stormFromDetail,
  stormFromListEntry,
  stormListShape,
  type StormList,
} from './stormAnswers';

/** A storm is `Partial` while only the list has told of it. */
export type StormLoadStatus = 'Loading' | 'Partial' | 'Done' | 'Failed';

export interface HurricaneState {
  hurricanes: Record<string, StormRecord>;
  hurricaneStatuses: Record<string, StormLoadStatus>;
  models: StormList['models'];
  /** Of the list. */
  status: StormLoadStatus;
}

const initial: HurricaneState = { hurricanes: {}, hurricaneStatuses: {}, models: {}, status: 'Loading' };

let state = initial;
let radii = new ConeRadiusTable({});
let listLoads = 0;

const { subscribe, set } = writable(state, () => void loadList());

function change(changes: Partial<HurricaneState>) {
  state = { ...state, ...changes };
  set(state);
}

async function loadList(): Promise<void> {
  const load = ++listLoads;
  if (state.status === 'Failed') change(initial);
  const answer = await fetch.getHurricanesList({ shape: stormListShape }).catch(() => undefined);
  if (load !== listLoads) return;
  if (!answer) return change({ ...initial, status: 'Failed' });
  const { storms, models, defaultCircles } = answer.data;
  radii = new ConeRadiusTable(defaultCircles);
  change({
    hurricanes: Object.fromEntries(storms.map((entry) => [entry.id, stormFromListEntry(entry)])),
    hurricaneStatuses: Object.fromEntries(storms.map(({ id }) => [id, 'Partial'])),
    models,
    status: 'Done',
  });
}

/** Does nothing for a storm that a newer list no longer holds. */
function changeStorm(id: string, status: StormLoadStatus, storm?: StormRecord) {
  if (!Object.hasOwn(state.hurricanes, id)) return;
  change({
    hurricaneStatuses: { ...state.hurricaneStatuses, [id]: status },
    ...(storm && { hurricanes: { ...state.hurricanes, [id]: storm } }),
  });
}

async function loadHurricaneDetail(id: string): Promise<void> {
  // A detail that can't be used must not come from the cache again.
  const cache = state.hurricaneStatuses[id] !== 'Failed';
  changeStorm(id, 'Loading');
  try {
    const { data } = await http.get(`/tc/v2/storms/${encodeURIComponent(id)}`, {
      shape: stormDetailShape,
      cache,
    });
    changeStorm(id, 'Done', stormFromDetail({ ...data, id }, state.models, radii));
  } catch {
    changeStorm(id, 'Failed');
  }
}

/** The active storms. Its first subscriber asks for the list anew; until the answer it sees the storms of before. */
export const hurricaneStore = { subscribe, loadList, loadHurricaneDetail };

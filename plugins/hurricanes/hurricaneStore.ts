import { fetch, http, lifetimes, whenOld, type StormRecord } from '@kovraCore';
import { writable } from 'svelte/store';
import { NewestRun } from '../shared/state/latest-load/index';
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
  /** The status of the list. */
  status: StormLoadStatus;
  /** The storms that show could not be brought up to date. */
  isOutdated: boolean;
  isAsking: boolean;
  /** After an absence: they are old, and newer ones are still on their way. */
  isOverdue: boolean;
}

const initial: HurricaneState = {
  hurricanes: {},
  hurricaneStatuses: {},
  models: {},
  status: 'Loading',
  isOutdated: false,
  isAsking: false,
  isOverdue: false,
};

let state = initial;
let radii = new ConeRadiusTable({});
/** When the storms that show were asked for; 0 after a failure. */
let askedAt = 0;
const listLoads = new NewestRun();

const { subscribe, set } = writable(state, () => void loadList());

function change(changes: Partial<HurricaneState>) {
  state = { ...state, ...changes };
  set(state);
}

async function loadList(): Promise<void> {
  const signal = listLoads.start();
  const now = Date.now();
  if (state.status === 'Failed' || now - askedAt > lifetimes.storms) change(initial);
  const answer = await fetch.getHurricanesList({ shape: stormListShape }).catch(() => undefined);
  if (signal.aborted) return;
  if (!answer) return state.status === 'Done' ? endRefresh(false) : change({ ...initial, status: 'Failed' });
  const { models, defaultCircles } = answer.data;
  const { items: storms, isWhole } = answer.data.storms;
  radii = new ConeRadiusTable(defaultCircles);
  change({
    hurricanes: Object.fromEntries(storms.map((entry) => [entry.id, stormFromListEntry(entry)])),
    hurricaneStatuses: Object.fromEntries(storms.map(({ id }) => [id, 'Partial'])),
    models,
    status: 'Done',
  });
  askedAt = now;
  endRefresh(isWhole);
}

async function fetchStorm(id: string, cache = true): Promise<StormRecord> {
  const url = `/tc/v2/storms/${encodeURIComponent(id)}`;
  const { data } = await http.get(url, { shape: stormDetailShape, cache });
  return stormFromDetail({ ...data, id }, state.models, radii);
}

/** Brings the shown storms up to date in one step. What can't be had now stays as it is, and is outdated. */
async function refresh(): Promise<void> {
  if (state.status !== 'Done' || state.isAsking) return;
  const signal = listLoads.start();
  const now = Date.now();
  change({ isAsking: true, isOverdue: now - askedAt > 2 * lifetimes.storms });
  askedAt = now;
  // A list that lacked something must not come from the cache again.
  const options = { shape: stormListShape, cache: !state.isOutdated };
  const answer = await fetch.getHurricanesList(options).catch(() => undefined);
  if (signal.aborted) return;
  if (!answer) return endRefresh(false);
  const { models, defaultCircles } = answer.data;
  const { items: storms, isWhole } = answer.data.storms;
  radii = new ConeRadiusTable(defaultCircles);
  change({ models });
  const former = state.hurricaneStatuses;
  const records = await Promise.all(
    storms.map((entry) =>
      former[entry.id] === 'Done' ? fetchStorm(entry.id).catch(() => undefined) : stormFromListEntry(entry),
    ),
  );
  if (signal.aborted) return;
  const { hurricanes, hurricaneStatuses } = state;
  const choose = (id: string, record?: StormRecord) => {
    const known = hurricanes[id];
    // The user has opened a storm meanwhile.
    const isOutdated = !record || hurricaneStatuses[id] !== former[id];
    return known && (isOutdated || JSON.stringify(known) === JSON.stringify(record)) ? known : record!;
  };
  const left = isWhole ? initial : state;
  const renewed = storms.map(({ id }, index) => [id, choose(id, records[index])] as const);
  const statuses = storms.map(({ id }) => [id, hurricaneStatuses[id] ?? 'Partial'] as const);
  change({
    hurricanes: { ...left.hurricanes, ...Object.fromEntries(renewed) },
    hurricaneStatuses: { ...left.hurricaneStatuses, ...Object.fromEntries(statuses) },
  });
  endRefresh(isWhole && !records.includes(undefined));
}

function endRefresh(isWhole: boolean) {
  if (!isWhole) askedAt = 0;
  change({ isAsking: false, isOverdue: false, isOutdated: !isWhole });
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
    changeStorm(id, 'Done', await fetchStorm(id, cache));
  } catch {
    changeStorm(id, 'Failed');
  }
}

/** The active storms. Its first subscriber asks for the list anew; until the answer it sees the storms of before. */
export const hurricaneStore = {
  subscribe,
  loadList,
  loadHurricaneDetail,
  refresh,
  /** Keeps the storms up to date until the answer is called. */
  keepFresh: () =>
    whenOld(
      'storms',
      () => askedAt,
      () => void refresh(),
    ),
};

import { VisibilityTree } from '@tessera';
import { layers } from '../../catalogue/layers';
import { overlays } from '../../catalogue/overlays';
import { broadcast } from '../../foundation/events/broadcast';
import { store } from '../../foundation/settings/store';
import type { FullRenderingParams } from './FullRenderingParams';
import { getEngineMap } from '../map/mapInstance';
import { createFullRenderingParams } from './renderUtils';
import { listDataAddresses, viewOptions } from '../weather/tileHelpers';
import { tileLayerSource } from '../data-tiles/tileLayerSource';

/** For so long a step waits for the next of its tiles: the source would ask a busy server for as long as anybody waits. */
const longestSilenceMs = 10_000;
/** Once half of them have come, the others follow in about the time that those took, or not at all. */
const shortestSilenceMs = 2000;

interface StepLoad {
  controller: AbortController;
  /** At least half of it has come. */
  hasMost: boolean;
  /** Another step has begun since. */
  hasFollower: boolean;
  /** For how long it waits while nothing comes. */
  patienceMs: number;
  timer?: ReturnType<typeof setTimeout>;
}

/** What the weather layer shows or is about to show. */
let latestParams: FullRenderingParams | null = null;
let waitingSteps: number[] = [];
let readySteps = new Set<number>();
const stepsUnderWay = new Map<number, StepLoad>();

/** Fetches one thing that a picture takes, and keeps it until some seconds after the answer is called. */
export type TileLoad = (signal: AbortSignal) => Promise<() => void>;
interface StepSource {
  /**
   * All that has to be there before a step can be drawn at once, in a list for each layer: one whose times stay away holds
   * up no others.
   */
  listLoads(timestamp: number): Promise<TileLoad[]>[];
  /** Whether the picture of the present step is still to come. */
  isBehind?(): boolean;
}

/** All who draw something of each step. */
const stepSources = new Set<StepSource>([{ listLoads: listWeatherLoads }]);

/** The film's clock waits for this source, too, until the answer is called. */
export function addStepSource(source: StepSource): () => void {
  stepSources.add(source);
  return () => void stepSources.delete(source);
}

/** The globe lies over the flat map, which then draws no weather. */
export const isCovered = () => store.get('mapLibrary') === 'globe';

export function getAddressesInView(params: FullRenderingParams): Set<string> {
  const { transform } = getEngineMap();
  const { desiredTilesCanonical } = new VisibilityTree(transform, viewOptions(transform));
  return listDataAddresses(params, desiredTilesCanonical);
}

/** The data tiles that the flat map needs to draw a layer. */
export const listTileLoads = (params: FullRenderingParams): TileLoad[] =>
  [...getAddressesInView(params)].map((address) => async (signal) => {
    const token = await tileLayerSource.get(address, signal);
    return () => tileLayerSource.free(token);
  });

/** The colours, and the wind over them, which pickers read also while no particles show it. */
function listWeatherLoads(timestamp: number): Promise<TileLoad[]>[] {
  const params = latestParams;
  if (!params || isCovered()) return [];
  const idents = (overlays[params.overlay].layers ?? []).filter(
    (ident) => ident === params.layer || layers[ident].renderer === 'particles',
  );
  return idents.map(async (ident) =>
    listTileLoads(await createFullRenderingParams(ident, params, timestamp)),
  );
}

/** Counts from now on, for all steps: on a slow line they hold each other up. */
function restartPatience(): void {
  for (const step of stepsUnderWay.values()) {
    clearTimeout(step.timer);
    step.timer = setTimeout(() => step.controller.abort(), step.patienceMs);
  }
}

async function loadStep(timestamp: number): Promise<void> {
  const controller = new AbortController();
  const { signal } = controller;
  const step: StepLoad = { controller, hasMost: false, hasFollower: false, patienceMs: longestSilenceMs };
  stepsUnderWay.set(timestamp, step);
  const lists = [...stepSources].flatMap(({ listLoads }) => listLoads(timestamp));
  const begunAt = performance.now();
  // A list that has not come counts as one thing.
  let count = lists.length;
  let missing = count;
  const givenUp = new Promise<TileLoad[]>((resolve) => {
    signal.addEventListener('abort', () => resolve([]));
  });
  restartPatience();
  const results = await Promise.all(
    lists.map(async (list) => {
      const loads = await Promise.race([list.catch(() => []), givenUp]);
      count += loads.length;
      missing += loads.length - 1;
      return Promise.allSettled(
        loads.map(async (load) => {
          const release = await load(signal);
          step.hasMost = --missing <= count / 2;
          if (step.hasMost) {
            const paceMs = 2 * (performance.now() - begunAt);
            step.patienceMs = Math.min(Math.max(paceMs, shortestSilenceMs), longestSilenceMs);
          }
          restartPatience();
          beginNextStep();
          return release;
        }),
      );
    }),
  );
  clearTimeout(step.timer);
  // Not before: on a slow line the first of them have come long ago.
  for (const result of results.flat()) if (result.status === 'fulfilled') result.value();
  if (stepsUnderWay.get(timestamp) !== step) return;
  stepsUnderWay.delete(timestamp);
  // What can't be had ahead is tried again, and reported, when it is due.
  readySteps.add(timestamp);
  beginNextStep();
}

/**
 * Two at a time are enough for any line, the second one once most of the first has come. A third would have a step that
 * gets stuck wait for it, too.
 */
function beginNextStep(): void {
  const underWay = [...stepsUnderWay.values()];
  if (underWay.some(({ hasMost, hasFollower }) => !hasMost || hasFollower)) return;
  const timestamp = waitingSteps.shift();
  if (timestamp === undefined) return;
  for (const step of underWay) step.hasFollower = true;
  void loadStep(timestamp);
}

/**
 * Whether one of the steps that `loadSteps` was called with last can be drawn at once, or not be had in time, and those
 * before it have been drawn.
 */
export const isStepReady = (timestamp: number): boolean =>
  readySteps.has(timestamp) && ![...stepSources].some(({ isBehind }) => isBehind?.());

/**
 * Fetches the weather in view of steps that are soon to be drawn, the earliest first. Steps of an earlier call are
 * called off.
 */
export function loadSteps(timestamps: readonly number[]): void {
  for (const [timestamp, { controller }] of stepsUnderWay) {
    if (timestamps.includes(timestamp)) continue;
    stepsUnderWay.delete(timestamp);
    controller.abort();
  }
  readySteps = new Set(timestamps.filter((timestamp) => readySteps.has(timestamp)));
  waitingSteps = timestamps.filter(
    (timestamp) => !readySteps.has(timestamp) && !stepsUnderWay.has(timestamp),
  );
  beginNextStep();
}

export function init(): void {
  broadcast.on('tileLayerParamsChanged', (params) => (latestParams = params as FullRenderingParams));
}

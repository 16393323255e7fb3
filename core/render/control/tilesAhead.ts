import { getGpuContext, VisibilityTree } from '@tessera';
import { layers } from '../../catalogue/layers';
import { overlays } from '../../catalogue/overlays';
import { broadcast } from '../../foundation/events/broadcast';
import type { RenderParams } from '../../foundation/events/busEvents';
import { store } from '../../foundation/settings/store';
import type { FullRenderingParams } from './FullRenderingParams';
import { getEngineMap } from '../map/mapInstance';
import { createFullRenderingParams } from './renderUtils';
import { showAhead } from '../weather/TileLayer';
import { getDataAddress, viewOptions } from '../weather/tileHelpers';
import { tileLayerSource } from '../data-tiles/tileLayerSource';
import { prepareProgram } from '../weather/TilePreprocessor';

/** The source would ask a busy server for as long as anybody waits, and keep up the next steps. */
const longestStepMs = 10_000;
/** Where one tile has come, the others follow soon, or not at all. */
const longestGapMs = 2000;

/** What the weather layer shows or is about to show. */
let latestParams: FullRenderingParams | null = null;
let waitingSteps: number[] = [];
let readySteps = new Set<number>();
let isLoading = false;

/** Fetches one thing that a picture takes. */
export type TileLoad = (signal: AbortSignal) => Promise<unknown>;
interface StepSource {
  /** All that has to be there before a step can be drawn at once. */
  listLoads(timestamp: number): Promise<TileLoad[]>;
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

const isCovered = () => store.get('mapLibrary') === 'globe';

function getAddressesInView(params: FullRenderingParams): Set<string> {
  const { transform } = getEngineMap();
  const { desiredTilesCanonical } = new VisibilityTree(transform, viewOptions(transform));
  return new Set(desiredTilesCanonical.map((coords) => getDataAddress(params, coords)));
}

/** The data tiles that the flat map needs to draw a layer. */
export const listTileLoads = (params: FullRenderingParams): TileLoad[] =>
  [...getAddressesInView(params)].map((address) => async (signal) => {
    // Given back at once: the source keeps an unused tile for longer than it takes until the step is due.
    tileLayerSource.free(await tileLayerSource.get(address, signal));
  });

/** The colours, and the particles over them. */
async function listWeatherLoads(timestamp: number): Promise<TileLoad[]> {
  const params = latestParams;
  if (!params || isCovered()) return [];
  const hasParticles = store.get('particlesAnim') !== 'off';
  const idents = (overlays[params.overlay].layers ?? []).filter(
    (ident) => ident === params.layer || (hasParticles && layers[ident].renderer === 'particles'),
  );
  const pictures = await Promise.allSettled(
    idents.map((ident) => createFullRenderingParams(ident, params, timestamp)),
  );
  return pictures.flatMap((full) => (full.status === 'fulfilled' ? listTileLoads(full.value) : []));
}

/** `goOn` is called once so much has come that the line has room for the next step. */
async function loadStep(timestamp: number, goOn: () => void): Promise<void> {
  const lists = await Promise.allSettled([...stepSources].map(({ listLoads }) => listLoads(timestamp)));
  const loads = lists.flatMap((list) => (list.status === 'fulfilled' ? list.value : []));
  const controller = new AbortController();
  const abort = () => controller.abort();
  const end = setTimeout(abort, longestStepMs);
  let gap: ReturnType<typeof setTimeout> | undefined;
  let missing = loads.length;
  await Promise.allSettled(
    loads.map(async (load) => {
      await load(controller.signal);
      if (--missing <= loads.length / 2) goOn();
      clearTimeout(gap);
      gap = setTimeout(abort, longestGapMs);
    }),
  );
  clearTimeout(end);
  clearTimeout(gap);
  goOn();
}

/** Those whose announcement still waits. */
let waitingPictures: FullRenderingParams[] = [];
let viewController = new AbortController();

/** Whoever draws the picture asks again and reports what fails. */
const ignore = () => undefined;

const loadOne = (address: string, signal?: AbortSignal) =>
  void tileLayerSource.get(address, signal).then((token) => tileLayerSource.free(token), ignore);

/** Asks for the data in view. What is no longer in view, and nobody else waits for, must not hold them up. */
function loadView(): void {
  const formerView = viewController;
  viewController = new AbortController();
  const { signal } = viewController;
  for (const address of waitingPictures.flatMap((full) => [...getAddressesInView(full)])) {
    loadOne(address, signal);
  }
  formerView.abort();
}

/** Begins with a picture that is about to be announced; forgets the data of the one before it. */
export async function loadPicture(params: RenderParams, timestamp: number): Promise<void> {
  viewController.abort();
  const pictures: FullRenderingParams[] = [];
  waitingPictures = pictures;
  if (isCovered()) return;
  for (const ident of overlays[params.overlay].layers ?? []) {
    if (!layers[ident].c) continue;
    const full = await createFullRenderingParams(ident, params, timestamp).catch(ignore);
    // Times that come late must not bring a former model back over the picture chosen or announced meanwhile.
    if (waitingPictures !== pictures || getGpuContext(getEngineMap()).isContextLost()) return;
    // While the overlay changes, the model may still be one without tiles.
    if (!full?.fullPath || !full.directory) continue;
    showAhead(full);
    // At the start one tile is to come before all others, which follow in the order in which they are asked for.
    if (!latestParams) loadOne(getDataAddress(full, { x: 0, y: 0, z: 0 }));
    pictures.push(full);
    loadView();
    prepareProgram(getGpuContext(getEngineMap()), full);
  }
}

/**
 * Whether one of the steps that `loadSteps` was called with last can be drawn at once, or not be had in time, and those
 * before it have been drawn.
 */
export const isStepReady = (timestamp: number): boolean =>
  readySteps.has(timestamp) && ![...stepSources].some(({ isBehind }) => isBehind?.());

/**
 * Fetches the weather in view of steps that are soon to be drawn, the earliest first. Steps of an earlier call
 * that have not begun are forgotten.
 */
export async function loadSteps(timestamps: readonly number[]): Promise<void> {
  waitingSteps = [...timestamps];
  readySteps = new Set(timestamps.filter((timestamp) => readySteps.has(timestamp)));
  if (isLoading) return;
  isLoading = true;
  let last: Promise<unknown> | undefined;
  for (let step = waitingSteps.shift(); step !== undefined; step = waitingSteps.shift()) {
    const timestamp = step;
    const former = last;
    await new Promise<void>((goOn) => {
      // What can't be had ahead is tried again, and reported, when it is due.
      last = loadStep(timestamp, goOn).then(() => readySteps.add(timestamp));
    });
    // Two at a time are enough for any line.
    await former;
  }
  await last;
  isLoading = false;
}

export function init(): void {
  broadcast.on('tileLayerParamsChanged', (params) => {
    latestParams = params as FullRenderingParams;
    // From now on the layer asks for each view itself.
    waitingPictures = [];
  });
  store.on('mapCoords', loadView);
}

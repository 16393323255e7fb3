import { getGpuContext } from '@tessera';
import { layers } from '../../catalogue/layers';
import { overlays } from '../../catalogue/overlays';
import { broadcast } from '../../foundation/events/broadcast';
import type { RenderParams } from '../../foundation/events/busEvents';
import { store } from '../../foundation/settings/store';
import { tileLayerSource } from '../data-tiles/tileLayerSource';
import { getEngineMap } from '../map/mapInstance';
import { showAhead } from '../weather/TileLayer';
import { getDataAddress, isWorldWorthLoading } from '../weather/tileHelpers';
import { prepareProgram } from '../weather/TilePreprocessor';
import type { FullRenderingParams } from './FullRenderingParams';
import { createFullRenderingParams } from './renderUtils';
import { getAddressesInView, isCovered } from './tilesAhead';

/** The weather layer has had something to show. */
let hasDrawn = false;
/** Those whose announcement still waits. */
let waitingPictures: FullRenderingParams[] = [];
let viewController = new AbortController();
/** Ends once a whole picture is there. */
const start = new AbortController();

/** Whoever draws the picture asks again and reports what fails. */
const ignore = () => undefined;

const loadOne = (address: string, signal: AbortSignal) =>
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
    if (!hasDrawn && isWorldWorthLoading(getAddressesInView(full))) {
      loadOne(getDataAddress(full, { x: 0, y: 0, z: 0 }), start.signal);
    }
    pictures.push(full);
    loadView();
    prepareProgram(getGpuContext(getEngineMap()), full);
  }
}

export function init(): void {
  broadcast.on('tileLayerParamsChanged', () => {
    hasDrawn = true;
    // From now on the layer asks for each view itself.
    waitingPictures = [];
  });
  broadcast.on('redrawFinished', () => start.abort());
  store.on('mapCoords', loadView);
}

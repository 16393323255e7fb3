import type { DataQuality } from '../../catalogue/Layer';
import type { LayerIdent } from '../../catalogue/layers';
import { layers } from '../../catalogue/layers';
import { products } from '../../catalogue/products';
import type { RenderParams } from '../../foundation/events/busEvents';
import { Evented } from '../../foundation/events/Evented';
import * as rootScope from '../../foundation/page/rootScope';
import { store } from '../../foundation/settings/store';
import type { StoredCalendar } from '../../foundation/settings/StoreValues';
import * as utils from '../../foundation/utils';
import { clampLevelsRange } from './clampLevelsRange';
import { getNamedHour } from './fitting';
import type { FullRenderingParams } from './FullRenderingParams';

export type { FullRenderingParams };

export interface RenderEvents {
  toggleSeaMask: [isOn: boolean];
  toggleLandMask: [isOn: boolean];
  toggleLandSeaMaskColored: [isOn: boolean];
  /** With the tag of the context that it happened to. */
  contextLost: [tag: string];
  contextRestored: [tag: string];
  rendered: [by: string];
  /** A tile could not be had, and is asked for again. */
  tileFailed: [url: string];
}

/** What the rendering modules tell one another. */
export const emitter = new Evented<RenderEvents>({ ident: 'render' });

/** How long what belongs to another time, place or layer may stand in for what loads, in ms. */
export const longestStandInMs = 3000;

/**
 * While time moves on, a picture that has begun to load gets complete before the newest one follows, so that the map keeps
 * moving. Once the user has rested at a time for so long, its picture no longer waits for that.
 */
export const restMs = 1000;

/** From best to worst. */
const qualities: DataQuality[] = ['extreme', 'ultra', 'high', 'normal', 'low'];

/** The data zoom of each map zoom from 0 to 20. */
export const zoom2zoom: Record<DataQuality, number[]> = {
  extreme: [0, 0, 1, 2, 3, 4, 4, 5, 5, 6, 6, 6, 6, 6, 6, 6, 6, 6, 6, 6, 6],
  ultra: [0, 0, 0, 2, 3, 4, 4, 5, 5, 5, 5, 5, 5, 5, 5, 5, 5, 5, 5, 5, 5],
  high: [0, 0, 0, 2, 3, 4, 4, 4, 4, 4, 4, 4, 4, 4, 4, 4, 4, 4, 4, 4, 4],
  normal: [0, 0, 0, 2, 2, 3, 3, 3, 4, 4, 4, 4, 4, 4, 4, 4, 4, 4, 4, 4, 4],
  low: [0, 0, 0, 1, 1, 1, 1, 1, 2, 2, 2, 3, 3, 3, 3, 3, 3, 3, 3, 3, 3],
};

export const tileW = (zoom: number): number => 2 ** zoom;

export const getTrans = (fromZoom: number, toZoom: number): number => 2 ** fromZoom / 2 ** toZoom;

type DataZoomParams = Partial<
  Pick<FullRenderingParams, 'dataTilesZoom' | 'dataQuality' | 'upgradeDataQuality' | 'maxTileZoom'>
>;

export function getDataZoom(params: DataZoomParams | null | undefined, mapZoom: number): number {
  if (!params) return mapZoom;
  if (params.dataTilesZoom) return params.dataTilesZoom;
  const index = qualities.indexOf(params.dataQuality!);
  const quality = params.upgradeDataQuality ? qualities[Math.max(0, index - 1)]! : params.dataQuality!;
  const dataZoom = zoom2zoom[quality][mapZoom]!;
  return params.maxTileZoom ? Math.min(params.maxTileZoom, dataZoom) : dataZoom;
}

/** For a layer of another model than the map's, whose newest run lacks the hour that the map names. */
export class MissingHourError extends Error {}

/** The data path in a run for what the map names at this time. */
export function findPath(calendar: StoredCalendar, timestamp: number): string {
  const hour = getNamedHour(timestamp);
  if (hour === null) return calendar.ts2path(timestamp);
  if (hour !== utils.clamp(hour, calendar.timestamps[0]!, calendar.timestamps.at(-1)!))
    throw new MissingHourError(`${calendar.productIdent} lacks the hour`);
  return calendar.ts2path(hour);
}

/** All that is needed to draw a data layer at a time; fails when the product has no data for it. */
export async function createFullRenderingParams(
  ident: LayerIdent,
  params: RenderParams,
  timestamp: number,
): Promise<FullRenderingParams> {
  const layer = layers[ident];
  const product = products[layer.product ?? params.product];
  const full: FullRenderingParams = {
    ...params,
    layer: layer.ident,
    JPGtransparency: layer.JPGtransparency ?? product.JPGtransparency,
    PNGtransparency: layer.PNGtransparency ?? product.PNGtransparency,
    maxTileZoom: layer.maxTileZoom ?? product.maxTileZoom,
    transformR: layer.transformR,
    transformG: layer.transformG,
    transformB: layer.transformB,
    directory: product.directory,
    dataQuality: layer.dataQuality ?? product.dataQuality,
    upgradeDataQuality: product.betterDataQuality.includes(ident),
    refTime: '',
    path: '',
    fullPath: '',
    ...layer.renderParams,
  };
  if (product.ident === 'satellite' || product.ident === 'radar') return full;

  const newest = await product.getCalendar();
  const shown = store.get('calendar');
  // The time bar takes a newer run over a little later, which can lack the hour that it names now.
  const calendar = shown?.productIdent === product.ident ? shown : newest;
  if (!calendar) throw new Error('createFullRenderingParams: Calendar is not defined');
  const refTime = utils.getPathFromTs(calendar.refTimeTs);
  const path = findPath(calendar, timestamp);
  const { levels } = layer;
  const level = levels?.length && !levels.includes(params.level) ? levels[0] : params.level;
  const suffix = layer.fileSuffix ?? product.fileSuffix;
  const file = layer.filename ?? params.overlay ?? layer.ident;

  let name = `${file}-${layer.useLevelsRange ? clampLevelsRange(ident, params.levelsRange) : level}.${suffix}`;
  if (layer.renderer === 'accumulations') name = `${file}-surface.${suffix}?next=${params.acRange}h`;
  if (layer.query) name = utils.addQs(name, layer.query);

  const folder = `${rootScope.server}/im/v3.0/${product.directory}/${refTime}/${path}`;
  return { ...full, refTime, path, fullPath: `${folder}/wm_grid_257/<z>/<x>/<y>/${name}` };
}

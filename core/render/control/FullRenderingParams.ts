import type { ChannelTransform, DataQuality, LayerRenderParams } from '../../catalogue/Layer';
import type { RenderParams } from '../../foundation/events/busEvents';

/** Everything that one data layer needs to fetch, decode and draw its tiles. */
export interface FullRenderingParams extends RenderParams, LayerRenderParams {
  layer: string;
  /** The blue channel marks points without data. */
  JPGtransparency: boolean;
  /** The alpha channel marks points without data. */
  PNGtransparency: boolean;
  maxTileZoom: number;
  transformR?: ChannelTransform;
  transformG?: ChannelTransform;
  transformB?: ChannelTransform;
  directory: string;
  dataQuality: DataQuality;
  upgradeDataQuality: boolean;
  /** Ten digits YYYYMMDDHH; empty for radar and satellite, as are the next two. */
  refTime: string;
  path: string;
  /** Address of the data tiles with the placeholders `<z>`, `<x>` and `<y>`. */
  fullPath: string;
  /** Fixes the data zoom for every map zoom. */
  dataTilesZoom?: number;
  /** When something else than the former picture was first asked for, by `performance.now()`, if that was before now. */
  askedAt?: number;
}

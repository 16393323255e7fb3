import { http, map as mapModule } from '@kovraCore';
import { CanvasTileLayer, type TileCoords } from '@tessera';
import { PatientLoader } from '../base/PatientLoader';

/** Columns of equal length, one entry for each airspace. */
export interface AirspaceTile {
  /** The points of each ring go from 0 to `tileSize` across the tile. */
  polygons: [x: number, y: number][][][];
  tileSize: number;
  airspaceType: number[];
  /** 0 is the ground. */
  lowerLimit: number[];
  icaoClass: number[];
}

const otherType = 0;
const controlZone = 4;
/** Classes A to D, in which aircraft need a clearance. */
const lastControlledClass = 3;
const detailedZoom = 8;
const dashes = [10, 3];

const loader = new PatientLoader('MAP_AIRSPACES');

async function loadTile({ x, y, z }: TileCoords, abortSignal: AbortSignal): Promise<AirspaceTile> {
  const url = `/airports/airspaces/tiles/${z}/${x}/${y}`;
  return (await loader.load(() => http.get<AirspaceTile>(url, { abortSignal }), abortSignal)).data;
}

/** Outlines of airspaces; those that begin at the ground and need a clearance stand out. */
export class AirspacesLayer extends CanvasTileLayer<AirspaceTile> {
  constructor() {
    const options = { minZoom: 3, maxZoom: 11, bucketId: mapModule.layerOrder.AIRSPACES };
    super(options, loadTile);
  }

  override _drawTile(
    context: CanvasRenderingContext2D,
    tile: AirspaceTile,
    _zoom: number,
    z: number,
    left: number,
    top: number,
    width: number,
    height: number,
    signal: AbortSignal,
  ): void {
    const isDetailed = z >= detailedZoom;
    const [strong, weak] = isDetailed ? [1, 0.5] : [0.5, 0.2];
    const pixelRatio = this.getPixelRatio();
    const lineWidth = pixelRatio * (z > 6 ? 1 : 0.5);
    const { polygons, tileSize, airspaceType, icaoClass, lowerLimit } = tile;
    polygons.forEach((rings, i) => {
      const isControlled = icaoClass[i]! <= lastControlledClass;
      const isZone = airspaceType[i] === controlZone || (airspaceType[i] === otherType && isControlled);
      const isEmphasised = lowerLimit[i] === 0 && isZone;
      context.strokeStyle = `rgb(0 0 0 / ${isEmphasised ? strong : weak})`;
      context.lineWidth = isEmphasised ? 2 * lineWidth : lineWidth;
      context.setLineDash(isControlled || !isDetailed ? [] : dashes.map((length) => length * pixelRatio));
      for (const ring of rings) {
        if (signal.aborted) return;
        context.beginPath();
        for (const [x, y] of ring) {
          context.lineTo(
            Math.trunc(left + (x / tileSize) * width),
            Math.trunc(top + (y / tileSize) * height),
          );
        }
        context.closePath();
        context.stroke();
      }
    });
  }
}

import { type LatLon, TileLayerUtils, utils } from '@kovraCore';
import { NoDataMark, type PickerData, tileSize } from '../../shared/map/gl-lib/index';
import type { GlobeLayer } from '../weather/GlobeLayer';
import type { TileCoords } from '../zoom/tileCoords';

/** Tiles of one zoom, as far as they are loaded. */
export interface TileSource {
  readonly zoom: number;
  getPickerData(tile: TileCoords): PickerData | undefined;
  isAwaited(tile: TileCoords): boolean;
}

/** The red, green and blue value, in the layer's units. */
export type PickerValues = [number, number, number];

type Reading = Pick<GlobeLayer, 'gradDef'> & {
  pars: Pick<GlobeLayer['pars'], 'transformR' | 'transformG' | 'transformB' | 'interpolateNearestG'>;
};

/** The tile, the cell in it and the share of that cell, along one axis of a map so many tiles wide. */
function locate(unit: number, tiles: number): [tile: number, cell: number, share: number] {
  const position = utils.clamp(unit, 0, 1) * tiles * tileSize;
  const cell = Math.min(Math.floor(position), tiles * tileSize - 1);
  return [Math.floor(cell / tileSize), cell % tileSize, position - cell];
}

/** Reads the first source that has a tile at the place. Null where there are no data, nothing while these load. */
export function sampleData(
  { gradDef, pars }: Reading,
  place: LatLon,
  sources: readonly TileSource[],
): PickerValues | null | undefined {
  const unitX = utils.lonDegToXUnit(place.lon);
  let isAwaited = false;
  for (const source of sources) {
    const [x, column, right] = locate(unitX - Math.floor(unitX), 2 ** source.zoom);
    const [y, row, down] = locate(utils.latDegToYUnit(utils.clamp(place.lat, -89, 89)), 2 ** source.zoom);
    const coords = { z: source.zoom, x, y };
    const tile = source.getPickerData(coords);
    if (!tile) {
      isAwaited ||= source.isAwaited(coords);
      continue;
    }

    const getPoint = (east: number, south: number) => {
      const at = 4 * ((row + south) * TileLayerUtils.decodedTileDataSize + column + east);
      const bytes = tile.grid.subarray(at, at + 4);
      const hasData = gradDef.flags === NoDataMark.alpha ? bytes[3]! > 7 : bytes[2]! < 128;
      return { bytes, hasData, weight: (east ? right : 1 - right) * (south ? down : 1 - down) };
    };
    const nearest = getPoint(Math.round(right), Math.round(down));
    if (!nearest.hasData) return null;
    // The bytes of a point without data mean nothing.
    const points = [getPoint(0, 0), getPoint(1, 0), getPoint(0, 1), getPoint(1, 1)].filter(
      ({ hasData }) => hasData,
    );
    const allWeight = points.reduce((sum, { weight }) => sum + weight, 0);

    return (['R', 'G', 'B'] as const).map((name, channel) => {
      const decode = ({ bytes }: typeof nearest) => {
        const value = tile.header[`decoder${name}min`] + bytes[channel]! * tile.header[`decoder${name}step`];
        return pars[`transform${name}`]?.(value) ?? value;
      };
      // Between two classes there is no third one.
      if (name === 'G' && pars.interpolateNearestG) return decode(nearest);
      return points.reduce((sum, point) => sum + point.weight * decode(point), 0) / allWeight;
    }) as PickerValues;
  }
  return isAwaited ? undefined : null;
}

import { utils, type LatLon } from '@kovraCore';
import { Earth, type TileCoords } from '@tessera';
import { interpolateByZoom } from './interpolateByZoom';

/** What the server tells of the fires of a tile: columns of equal length. */
export interface FireTile {
  /** Radiated power in MW. */
  frp?: number[];
  lat: number[];
  lon: number[];
  /** In km². */
  fireArea: number[];
  /** A date and time. */
  scanDate: string[];
  /** The fire's cell in a grid over the whole world. */
  tileX: number[];
  tileY: number[];
}

export interface Fire extends LatLon {
  frp: number;
  fireArea: number;
  scanDate: string;
}

const cellsZoom = 9;
const cellCount = 2 ** cellsZoom;

/** How near to a fire counts as on it, in metres, for the map zooms from 3 on. */
const reachMetres = [
  ...[50_000, 35_000, 20_000, 10_000, 8000, 4000, 2000, 1000],
  ...[800, 700, 500, 400, 200, 100, 75, 50],
];

const getKey = (x: number, y: number) => x + y * cellCount;

/** The known fires by the cells of the server's grid, which every tile holds whole. */
export class FireIndex {
  private readonly cells = new Map<number, Fire[]>();

  getAll(): Fire[] {
    return [...this.cells.values()].flat();
  }

  /** The tile's fires take the place of what was known there, which may come from another zoom. */
  replaceTile({ x, y, z }: TileCoords, tile: FireTile | null): void {
    const shift = cellsZoom - z;
    for (const key of this.cells.keys()) {
      const isInTile = (key % cellCount) >> shift === x && Math.floor(key / cellCount) >> shift === y;
      if (isInTile) this.cells.delete(key);
    }
    tile?.frp?.forEach((frp, i) => {
      const key = getKey(tile.tileX[i]!, tile.tileY[i]!);
      const fire = {
        frp,
        lat: tile.lat[i]!,
        lon: tile.lon[i]!,
        fireArea: tile.fireArea[i]!,
        scanDate: tile.scanDate[i]!,
      };
      const cell = this.cells.get(key);
      if (cell) cell.push(fire);
      else this.cells.set(key, [fire]);
    });
  }

  findNearest({ lat, lon }: LatLon, zoom: number): Fire | null {
    const cellX = Math.floor(cellCount * utils.lonDegToXUnit(lon));
    const cellY = Math.floor(cellCount * utils.latDegToYUnit(lat));
    let nearest: Fire | null = null;
    let reach = interpolateByZoom(reachMetres, zoom);
    for (let x = cellX - 1; x <= cellX + 1; x++) {
      for (let y = cellY - 1; y <= cellY + 1; y++) {
        const wrappedX = ((x % cellCount) + cellCount) % cellCount;
        for (const fire of this.cells.get(getKey(wrappedX, y)) ?? []) {
          const distance = Earth.distance([lat, lon], [fire.lat, fire.lon]);
          if (distance > reach) continue;
          reach = distance;
          nearest = fire;
        }
      }
    }
    return nearest;
  }

  clear(): void {
    this.cells.clear();
  }
}

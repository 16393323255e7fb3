import { utils } from '@kovraCore';
import { vec3 } from 'gl-matrix';
import { type Geometry, MeshBuilder } from '../engine/GlobeMesh';
import { placeToDir, wgsToDir } from '../engine/GlobeUtils';
import { mosaicSize } from '../weather/Frame';
import type { SphereGrid } from './SphereMesh';

/** Where a point of each face, `p` to the right and `q` up, lies on the cube; in the order of the files. */
export const cubeFaces = {
  Xp: (p, q) => [1, q, -p],
  Xn: (p, q) => [-1, q, p],
  Yp: (p, q) => [p, 1, -q],
  Yn: (p, q) => [p, -1, q],
  Zp: (p, q) => [p, q, 1],
  Zn: (p, q) => [-p, q, -1],
} satisfies Record<string, (p: number, q: number) => vec3>;

const faceCells = 24;
const columns = 96;
/** From one ring to the next: radians of latitude, and at most that share of the map's height. */
const ringStep = { lat: (2 * Math.PI) / columns, y: 1 / 40 };

/** The faces of a cube that is blown up to the globe. */
export const createCubeFaces = (): SphereGrid[] =>
  Object.values(cubeFaces).map((toCube) => ({
    columns: faceCells,
    rows: faceCells,
    getVertex(column, row) {
      const [s, t] = [column / faceCells, row / faceCells];
      const point = toCube(2 * s - 1, 1 - 2 * t);
      vec3.rotateX(point, point, [0, 0, 0], Math.PI / 2);
      vec3.rotateZ(point, point, [0, 0, 0], 0.75 * Math.PI);
      const [x, y, z] = vec3.normalize(point, point);
      return [x!, y!, z!, s, t];
    },
  }));

/**
 * Rings of the globe as latitude and row of a frame's mosaic, from 0 to 1. The mosaic's first and last row stand for
 * the poles, which the Mercator map does not reach.
 */
function listRings(): [lat: number, t: number][] {
  const [first, last] = [1 / mosaicSize, 1 - 2 / mosaicSize];
  const rings: [number, number][] = [[Math.PI / 2, 0]];
  for (let y = first; y < last - ringStep.y / 2;) {
    const lat = utils.unitYToLatRad(y);
    rings.push([lat, y]);
    y += Math.min(ringStep.lat / (2 * Math.PI * Math.cos(lat)), ringStep.y);
  }
  return [...rings, [utils.unitYToLatRad(last), last], [-Math.PI / 2, 1 - 1 / mosaicSize]];
}

const createBand = (rings: [lat: number, t: number][]): SphereGrid => ({
  columns,
  rows: rings.length - 1,
  getVertex(column, row) {
    const [lat, t] = rings[row]!;
    return [...wgsToDir(utils.unitXToLonRad((column % columns) / columns), lat), column / columns, t];
  },
});

/** The whole globe, for a frame's mosaic. */
export const createMercatorGlobe = (): SphereGrid => createBand(listRings());

/** What lies beyond the Mercator map, and a little more. */
export const createPolarCaps = (): SphereGrid[] =>
  [listRings().slice(0, 3), listRings().slice(-3)].map(createBand);

/** Lines every ten degrees; the equator, the last parallels and four meridians are stronger. */
export function createGraticule(): Geometry {
  const builder = new MeshBuilder([['aPos', 'short', 4]], 'LINES');
  const step = 2;
  const addLine = (reach: number, isStrong: boolean, getPoint: (degrees: number) => [number, number]) => {
    for (let from = -reach; from < reach; from += step) {
      for (const [lat, lon] of [getPoint(from), getPoint(from + step)]) {
        builder.addVertex(...placeToDir({ lat, lon }, 32064), isStrong ? 60 : 27);
      }
    }
  };
  for (let lat = -80; lat <= 80; lat += 10) addLine(180, lat % 80 === 0, (lon) => [lat, lon]);
  for (let lon = 0; lon < 360; lon += 10) addLine(lon % 90 ? 80 : 90, lon % 90 === 0, (lat) => [lat, lon]);
  return builder.finish();
}

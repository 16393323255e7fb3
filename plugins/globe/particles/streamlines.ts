import { unitXToLonRad, unitYToLatRad } from '@kovraPageFree';
import { vec3 } from 'gl-matrix';
import type { TaskStep } from '../../shared/map/worker-pool/index';
import { packComponent, wgsToDir } from '../engine/GlobeUtils';
import type { TileCoords } from '../zoom/tileCoords';
import type { ParticleParams } from './ParticleParams';
import { VectorArea } from './VectorArea';

export interface StreamRequest {
  /** As `VectorArea` takes them. */
  vectors: (Float32Array | undefined)[];
  /** Tiles that face this way come first. */
  dirToCam: vec3;
  pp: ParticleParams;
}

/** The streamlines that begin in one tile, in random order, as one strip of triangles. */
export interface StreamTile {
  /** Three shorts from `pos0`, in steps of 1 / `scalePos`; fade and edge; three bytes across the flow, and the phase. */
  vertices: Uint8Array<ArrayBuffer>;
  /** Streamlines, and vertices of each. */
  sum: number;
  vertsPP: number;
  pos0: vec3;
  /** No streamline begins or ends farther from `pos0`. */
  bsRadius: number;
}

export const scalePos = 40_000;
const stride = 12;
const stepsPerSegment = 4;
/** A segment ends early where the flow turns by more than 5°. */
const leastStraightness = 0.996;

/** Coarser towards the poles, so that all are of a like size. */
const seedTiles = Object.entries({ 2: [0, 3], 3: [2, 5], 4: [6, 7, 8, 9] }).flatMap(([z, rows]) =>
  rows.flatMap((y) => Array.from({ length: 2 ** +z }, (_, x): TileCoords => ({ z: +z, x, y }))),
);

const getCentre = ({ z, x, y }: TileCoords) =>
  wgsToDir(unitXToLonRad((x + 0.5) / 2 ** z), unitYToLatRad((y + 0.5) / 2 ** z));

export const createFadeTable = ({ segsPP, maskMargin }: ParticleParams): number[] =>
  Array.from({ length: segsPP + 1 }, (_, index) =>
    Math.min(255, Math.round(8 + (247 / maskMargin) * Math.min(index, segsPP - index))),
  );

/** A tile always gets the same numbers, so its streamlines stay in place from one time to the next. */
function createRandom({ z, x, y }: TileCoords): () => number {
  let state = Math.imul(1 + z + 8 * x + 256 * y, 0x9e3779b1);
  return () => {
    state ^= state << 13;
    state ^= state >>> 17;
    state ^= state << 5;
    return (state >>> 0) / 2 ** 32;
  };
}

/** Evenly spread but for some jitter, and shuffled: the first few of them cover the tile, too. */
function createSeeds({ z, x, y }: TileCoords, density: number, random: () => number): vec3[] {
  const [west, width] = [unitXToLonRad(x / 2 ** z), (2 * Math.PI) / 2 ** z];
  const [north, south] = [unitYToLatRad(y / 2 ** z), unitYToLatRad((y + 1) / 2 ** z)];
  const jitter = () => 0.5 + 0.9 * (random() - random());
  const rows = Math.max(1, Math.round((north - south) * density));
  const getLat = (row: number) => north + ((south - north) * row) / rows;
  const seeds: vec3[] = [];
  for (let row = 0; row < rows; row++) {
    const columns = Math.max(1, Math.round(width * density * Math.cos(getLat(row + 0.5))));
    for (let column = 0; column < columns; column++) {
      const seed = wgsToDir(west + (width * (column + jitter())) / columns, getLat(row + jitter()));
      const place = Math.floor(random() * (seeds.length + 1));
      seeds.push(seeds[place] ?? seed);
      seeds[place] = seed;
    }
  }
  return seeds;
}

function traceTile(tile: TileCoords, area: VectorArea, pp: ParticleParams): StreamTile {
  const { segsPP, segStep, animStep } = pp;
  const random = createRandom(tile);
  const seeds = createSeeds(tile, pp.density, random);
  const fades = createFadeTable(pp);
  const vertsPP = segsPP + 3;
  const vertices = new Uint8Array(seeds.length * vertsPP * stride);
  const shorts = new Int16Array(vertices.buffer);
  const pos0 = getCentre(tile);
  const point = new Float64Array(3);
  const flow = new Float64Array(3);
  const across = new Float64Array(3);
  const acrossBefore = new Float64Array(3);
  let at = 0;
  let phase = 0;
  let bsRadius = 0;

  const readFlow = () => {
    area.sample(point, flow);
    vec3.normalize(across, vec3.cross(across, point, flow));
  };
  /** `edge` is 1 or −1; a vertex without width lies on the line itself. */
  const emit = (fade: number, edge: number, width: 0 | 1) => {
    for (let axis = 0; axis < 3; axis++) {
      shorts[at / 2 + axis] = Math.round((point[axis]! - pos0[axis]!) * scalePos);
      vertices[at + 8 + axis] = packComponent(across[axis]! * edge * width);
    }
    vertices[at + 6] = fade;
    vertices[at + 7] = edge + 1;
    vertices[at + 11] = phase;
    at += stride;
  };

  // Two equal vertices at each end leave the triangles between streamlines without area.
  for (const seed of seeds) {
    point.set(seed);
    phase = Math.round(random() * 127);
    readFlow();
    emit(fades[0]!, 1, 0);
    emit(fades[0]!, -1, 0);
    for (let segment = 1; segment <= segsPP; segment++) {
      acrossBefore.set(across);
      for (let step = 0; step < stepsPerSegment; step++) {
        vec3.normalize(point, vec3.scaleAndAdd(point, point, flow, segStep));
        readFlow();
        phase += animStep;
        if (vec3.dot(across, acrossBefore) < leastStraightness) break;
      }
      emit(fades[segment]!, segment % 2 ? 1 : -1, segment < segsPP ? 1 : 0);
    }
    emit(fades[segsPP]!, -1, 0);
    bsRadius = Math.max(bsRadius, vec3.distance(seed, pos0), vec3.distance(point, pos0));
  }
  return { vertices, sum: seeds.length, vertsPP, pos0, bsRadius };
}

/** The streamlines of the whole Earth, tile by tile. */
export function* traceStreamlines({
  vectors,
  dirToCam,
  pp,
}: StreamRequest): Generator<TaskStep<StreamTile>, void> {
  const area = new VectorArea(vectors);
  const getFacing = (tile: TileCoords) => vec3.dot(getCentre(tile), dirToCam);
  for (const tile of seedTiles.toSorted((a, b) => getFacing(b) - getFacing(a))) {
    const result = traceTile(tile, area, pp);
    yield { result, transfer: [result.vertices.buffer] };
  }
}

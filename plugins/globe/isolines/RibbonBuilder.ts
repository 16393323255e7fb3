import { vec3 } from 'gl-matrix';
import { type Geometry, MeshBuilder } from '../engine/GlobeMesh';
import { dirToPlace, packComponent } from '../engine/GlobeUtils';

/** The vertices from `first` up to `end`, with a ball that holds them. */
export interface LinePatch {
  first: number;
  end: number;
  centre: vec3;
  radius: number;
}

/** Lines in one strip. */
export interface Ribbons {
  geometry: Geometry;
  patches: LinePatch[];
}

interface Piece {
  samples: readonly vec3[];
  from: number;
  to: number;
  color: readonly number[];
}

const positionUnit = 32000;
const longestPiece = 12;
const patchDegrees = 15;

/** Neighbours to the east and west follow one another, so that most of what is in view is drawn in few runs. */
function getPatchIndex(point: vec3): number {
  const { lat, lon } = dirToPlace(point);
  return Math.floor((lat + 90) / patchDegrees) * 100 + Math.floor((lon + 180) / patchDegrees);
}

function createPatch(pieces: readonly Piece[], first: number, end: number): LinePatch {
  const points = pieces.flatMap(({ samples, from, to }) => samples.slice(from, to + 1));
  const centre = points.reduce((sum, point) => vec3.add(sum, sum, point), [0, 0, 0] as vec3);
  vec3.scale(centre, centre, 1 / points.length);
  const radius = points.reduce((most, point) => Math.max(most, vec3.distance(centre, point)), 0);
  return { first, end, centre, radius };
}

/** Makes one strip of many lines, in which those of a patch of the globe lie together. */
export class RibbonBuilder {
  private readonly pieces = new Map<number, Piece[]>();
  private readonly vertices = new MeshBuilder(
    [
      ['aPos', 'short', 4],
      ['aSide', 'byte', 4],
      ['aColor', 'byte', 4],
    ],
    'TRIANGLE_STRIP',
  );

  /** A loop ends with its first sample itself. */
  addLine(samples: readonly vec3[], color: readonly number[]): void {
    const last = samples.length - 1;
    for (let from = 0; from < last; from += longestPiece) {
      const to = Math.min(from + longestPiece, last);
      const patch = getPatchIndex(samples[(from + to) >> 1]!);
      const piece = { samples, from, to, color };
      const others = this.pieces.get(patch);
      if (others) others.push(piece);
      else this.pieces.set(patch, [piece]);
    }
  }

  finish(): Ribbons {
    const { vertices } = this;
    const sorted = [...this.pieces].sort(([a], [b]) => a - b);
    const patches = sorted.map(([, pieces]) => {
      const first = vertices.vertexCount;
      for (const piece of pieces) this.addPiece(piece);
      return createPatch(pieces, first, vertices.vertexCount);
    });
    return { geometry: vertices.finish(), patches };
  }

  /** Its first and last vertex come twice, so that nothing is drawn between two pieces. */
  private addPiece({ samples, from, to, color: [red, green, blue, alpha] }: Piece): void {
    const last = samples.length - 1;
    const isLoop = samples[0] === samples[last];
    const side: vec3 = [0, 0, 0];
    for (let index = from; index <= to; index++) {
      const point = samples[index]!;
      const before = samples[index - 1] ?? samples[isLoop ? last - 1 : 0]!;
      const after = samples[index + 1] ?? samples[isLoop ? 1 : last]!;
      vec3.normalize(side, vec3.cross(side, after, before));
      const edges = index === from ? [0, 0, 2] : index === to ? [0, 2, 2] : [0, 2];
      for (const edge of edges) {
        // prettier-ignore
        this.vertices.addVertex(
          positionUnit * point[0]!, positionUnit * point[1]!, positionUnit * point[2]!, edge,
          packComponent(side[0]!), packComponent(side[1]!), packComponent(side[2]!), 0,
          red!, green!, blue!, alpha!,
        );
      }
    }
  }
}

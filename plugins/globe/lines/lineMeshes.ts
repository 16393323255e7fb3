import { vec3 } from 'gl-matrix';
import { type GlobeMesh, MeshBuilder, type VertexFormat } from '../engine/GlobeMesh';
import type { GlobeRenderer } from '../engine/GlobeRenderer';
import { placeToDir } from '../engine/GlobeUtils';

export interface LineStyle {
  /** Layout pixels. */
  width: number;
  /** Red, green, blue and alpha as bytes. */
  color: readonly number[];
  /** The length of a dash and the period. */
  dash?: readonly [number, number];
}

export interface LatLonLine {
  path: readonly (readonly [lat: number, lon: number])[];
  style: LineStyle;
}

/** A straight line on the screen: from a point of the globe so many layout pixels, y downwards. */
export interface AnchorLine {
  anchor: vec3;
  way: readonly [x: number, y: number];
}

const radius = 32000;
const styleFormat: VertexFormat = [
  ['aColor', 'byte', 4],
  ['aStyle', 'byte', 4],
];
const listStyle = ({ color, width, dash = [0, 0] }: LineStyle) => [...color, width, ...dash, 0];

/** Lines through places of the globe, as wide on the screen at any size of the globe, with round ends. */
export class LatLonLines {
  readonly mesh: GlobeMesh;
  readonly points: vec3[];

  constructor(renderer: GlobeRenderer, lines: readonly LatLonLine[]) {
    const builder = new MeshBuilder([
      ['aP1', 'short', 4],
      ['aP2', 'short', 4],
      ['aLength', 'float', 2],
      ...styleFormat,
    ]);
    const store = (point: vec3) => Array.from(point, (component) => component * radius);
    this.points = lines.flatMap(({ path, style }) => {
      const points = path.map(([lat, lon]) => placeToDir({ lat, lon }));
      let length = 0;
      for (const [index, to] of points.slice(1).entries()) {
        const from = points[index]!;
        const lengths = [length, (length += vec3.angle(from, to))];
        builder.addQuad((end, side) => [
          ...store(from),
          end,
          ...store(to),
          side,
          ...lengths,
          ...listStyle(style),
        ]);
      }
      return points;
    });
    this.mesh = renderer.createMesh(builder.finish());
  }

  release(): void {
    this.mesh.release();
  }
}

export function createAnchorLines(
  renderer: GlobeRenderer,
  lines: readonly AnchorLine[],
  style: LineStyle,
): GlobeMesh {
  const builder = new MeshBuilder([
    ['aAnchor', 'float', 3],
    ['aWay', 'float', 2],
    ['aCorner', 'float', 2],
    ...styleFormat,
  ]);
  for (const { anchor, way } of lines) {
    builder.addQuad((x, y) => [...anchor, ...way, x, y, ...listStyle(style)]);
  }
  return renderer.createMesh(builder.finish());
}

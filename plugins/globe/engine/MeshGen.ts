import gizmoFs from './gizmo.frag.glsl?raw';
import gizmoVs from './gizmo.vert.glsl?raw';
import { type Geometry, MeshBuilder, type VertexFormat } from './GlobeMesh';
import type { ShaderSources } from './ShaderRegistry';

/** Draws what `createGizmo` gives. */
export const shGizmo: ShaderSources = { name: 'shGizmo', vs: gizmoVs, fs: gizmoFs };

const gizmoFormat: VertexFormat = [
  ['aPos', 'short', 3],
  ['aTc0', 'byte', 4],
];
const texturedFormat: VertexFormat = [
  ['aPos', 'float', 3],
  ['aUv', 'float', 2],
];
const axes = [0, 1, 2] as const;
const axisLength = 1000;
const finSize = 150;
/** Texture coordinates of the corners of a rectangle, in the order around it. */
const cornerUvs = [
  [0, 1],
  [1, 1],
  [1, 0],
  [0, 0],
] as const;

type Point = readonly [x: number, y: number, z: number];

/** The axes x, y and z in red, green and blue, each with two fins. It can be seen from all sides. */
function createGizmo(scale = 1, x = 0, y = 0, z = 0): Geometry {
  const builder = new MeshBuilder(gizmoFormat);
  const indices: number[] = [];
  const addPoint = (point: number[], color: number[]) =>
    builder.addVertex(x + scale * point[0]!, y + scale * point[1]!, z + scale * point[2]!, ...color, 255);
  for (const axis of axes) {
    const start = builder.vertexCount;
    const alongAxis = (size: number) => axes.map((other) => (other === axis ? size : 0));
    addPoint([0, 0, 0], alongAxis(255));
    addPoint(alongAxis(axisLength), alongAxis(255));
    for (const side of axes) {
      if (side === axis) continue;
      const fin = axes.map((other) => (other === axis || other === side ? finSize : 0));
      const tip = builder.vertexCount;
      addPoint(fin, alongAxis(160));
      indices.push(start, start + 1, tip, start, tip, start + 1);
    }
  }
  return builder.finish(indices);
}

/** A rectangle at one height `y`. Its front is below. */
function createPlane(x0 = -1, z0 = -1, x1 = 1, z1 = 1, y = 0): Geometry {
  const builder = new MeshBuilder(texturedFormat);
  const corners = [
    [x0, z0],
    [x1, z0],
    [x1, z1],
    [x0, z1],
  ] as const;
  for (const [index, [x, z]] of corners.entries()) builder.addVertex(x, y, z, ...cornerUvs[index]!);
  return builder.finish([0, 1, 2, 0, 2, 3]);
}

/** The sides of a box: low x, high x, low y and so on. Their fronts are outside, or inside with `flip`. */
function createBlockMulti(low: Point = [-1, -1, -1], high: Point = [1, 1, 1], flip = false): Geometry[] {
  return axes.flatMap((axis) =>
    [low, high].map((side) => {
      const builder = new MeshBuilder(texturedFormat);
      const [next, last] = [(axis + 1) % 3, (axis + 2) % 3];
      for (const [index, uv] of cornerUvs.entries()) {
        const steps = [index === 1 || index === 2, index > 1];
        // Seen from outside, the corners of every side go round clockwise.
        if (side === high) steps.reverse();
        const point = [...side];
        point[next] = (steps[0] ? high : low)[next]!;
        point[last] = (steps[1] ? high : low)[last]!;
        builder.addVertex(...point, ...uv);
      }
      return builder.finish(flip ? [0, 1, 2, 0, 2, 3] : [0, 2, 1, 0, 3, 2]);
    }),
  );
}

/** All sides of `createBlockMulti` in one. */
function createBlock(low?: Point, high?: Point, flip?: boolean): Geometry {
  const sides = createBlockMulti(low, high, flip);
  const size = sides[0]!.vertices.length;
  const vertices = new Uint8Array(size * sides.length);
  for (const [index, side] of sides.entries()) vertices.set(side.vertices, index * size);
  const indices = sides.flatMap((side, index) => side.indices!.map((corner) => corner + 4 * index));
  return { ...sides[0]!, vertices, indices };
}

/** Simple shapes, to try things out with. */
export const MeshGen = { createGizmo, createPlane, createBlock, createBlockMulti };

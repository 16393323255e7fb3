import { createCanvas, type SKRSContext2D } from '@napi-rs/canvas';
import type { CubeFace, CubeMapName } from './cubeMaps';
import { findCells, traceLand, traceLines, type Pen, type PlacedCells } from './drawLines';
import { cellExtent } from './mapCells';

type Vector = [number, number, number];

/** A direction of the cube as right, up and outwards of each face. */
const faceFrames: Record<CubeFace, (direction: Vector) => Vector> = {
  Xp: ([x, y, z]) => [-z, y, x],
  Xn: ([x, y, z]) => [z, y, -x],
  Yp: ([x, y, z]) => [x, -z, y],
  Yn: ([x, y, z]) => [x, z, -y],
  Zp: ([x, y, z]) => [x, y, z],
  Zn: ([x, y, z]) => [-x, y, -z],
};

/** The cells of this zoom are the ones that maps of whole continents show. */
const zoom = 3;
const worldSize = cellExtent * 2 ** zoom;
/** A longer line is cut up, since it bends on its way to the face. */
const longestStep = worldSize / 360;

/** The cube's y points north, its x to 135° east. The lower edge of the map stands for the pole. */
function findDirection(face: CubeFace, x: number, y: number): Vector {
  const lon = (x / worldSize - 0.5) * 2 * Math.PI - 0.75 * Math.PI;
  const lat = y >= worldSize ? -Math.PI / 2 : Math.atan(Math.sinh(Math.PI * (1 - (2 * y) / worldSize)));
  return faceFrames[face]([Math.cos(lat) * Math.cos(lon), Math.sin(lat), -Math.cos(lat) * Math.sin(lon)]);
}

/** Takes lines in pixels of the world's map and draws them on the face. */
function createPen(context: SKRSContext2D, face: CubeFace, size: number): Pen {
  let start = [0, 0] as const as readonly [number, number];
  let last = start;
  const project = (x: number, y: number) => {
    const [right, up, outwards] = findDirection(face, x, y);
    // What lies behind the face's plane goes far out on its own side.
    const depth = Math.max(outwards, 0.1);
    return [((1 + right / depth) * size) / 2, ((1 - up / depth) * size) / 2] as const;
  };
  const lineTo = (x: number, y: number) => {
    const [fromX, fromY] = last;
    const steps = Math.ceil(Math.hypot(x - fromX, y - fromY) / longestStep);
    for (let step = 1; step <= steps; step++) {
      context.lineTo(...project(fromX + ((x - fromX) * step) / steps, fromY + ((y - fromY) * step) / steps));
    }
    last = [x, y];
  };
  return {
    moveTo(x, y) {
      start = last = [x, y];
      context.moveTo(...project(x, y));
    },
    lineTo,
    closePath: () => lineTo(...start),
  };
}

/** The cells on the face's half of the Earth, each in its place on the world's map. */
function findFaceCells(face: CubeFace): PlacedCells {
  const cells = Array.from({ length: 4 ** zoom }, (_, index) => {
    const [x, y] = [index % 2 ** zoom, index >> zoom];
    const [, , outwards] = findDirection(face, (x + 0.5) * cellExtent, (y + 0.5) * cellExtent);
    if (outwards <= 0) return [];
    return findCells({ z: zoom, x, y, size: cellExtent })
      .cells.filter(({ left, top }) => left === 0 && top === 0)
      .map((cell) => ({ ...cell, left: x * cellExtent, top: y * cellExtent }));
  });
  return { cells: cells.flat(), size: worldSize };
}

/** White on black: the strength of the lines, or the land. */
export function drawCubeFace(map: CubeMapName, face: CubeFace, level: number): Promise<Buffer> {
  const size = 2 ** level;
  const canvas = createCanvas(size, size);
  const context = canvas.getContext('2d');
  context.fillRect(0, 0, size, size);
  context.fillStyle = context.strokeStyle = '#fff';
  const pen = createPen(context, face, size);
  const cells = findFaceCells(face);
  if (map === 'grayland') {
    traceLand(pen, cells);
    context.fill('evenodd');
    return canvas.encode('png');
  }
  context.lineJoin = 'bevel';
  context.lineWidth = 1;
  const smallestIslands = level - 8;
  for (const [layer, strength] of [
    ['lakes', 0.5],
    ['countries', 0.75],
    ['shores', 0.95],
  ] as const) {
    context.beginPath();
    traceLines(
      pen,
      cells,
      layer,
      { lakes: smallestIslands - 1, countries: Infinity, shores: smallestIslands }[layer],
    );
    context.globalAlpha = strength;
    context.stroke();
  }
  return canvas.encode('jpeg', 85);
}

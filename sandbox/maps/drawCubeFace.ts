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

/** Pixels along a side that are as fine as the photograph. */
const photoFaceSize = 1024;

async function drawPhotoFace(face: CubeFace, size: number): Promise<Buffer> {
  // The other faces, which the globe waits for, need nothing of it.
  const { loadPhoto } = await import('./drawLandscape');
  const { data, width, height } = await loadPhoto();
  const [xAxis, yAxis, zAxis] = [
    faceFrames[face]([1, 0, 0]),
    faceFrames[face]([0, 1, 0]),
    faceFrames[face]([0, 0, 1]),
  ];
  const small = createCanvas(photoFaceSize, photoFaceSize);
  const context = small.getContext('2d');
  const image = context.createImageData(photoFaceSize, photoFaceSize);
  for (let index = 0; index < photoFaceSize ** 2; index++) {
    const right = (2 * ((index % photoFaceSize) + 0.5)) / photoFaceSize - 1;
    const up = 1 - (2 * (Math.floor(index / photoFaceSize) + 0.5)) / photoFaceSize;
    const [x, y, z] = [xAxis, yAxis, zAxis].map((axis) => axis[0] * right + axis[1] * up + axis[2]) as Vector;
    const share = (Math.atan2(-z, x) + 0.75 * Math.PI) / (2 * Math.PI) + 1.5;
    const column = Math.floor((share % 1) * width);
    const row = Math.floor((0.5 - Math.atan2(y, Math.hypot(x, z)) / Math.PI) * height);
    const at = 4 * (Math.min(row, height - 1) * width + column);
    image.data.set(data.subarray(at, at + 4), 4 * index);
  }
  context.putImageData(image, 0, 0);
  const canvas = createCanvas(size, size);
  canvas.getContext('2d').drawImage(small, 0, 0, size, size);
  return canvas.encode('jpeg', 85);
}

/** White on black: the strength of the lines, or the land. The other two have their own colours. */
export function drawCubeFace(map: CubeMapName, face: CubeFace, level: number): Promise<Buffer> {
  const size = 2 ** level;
  if (map === 'sat') return drawPhotoFace(face, size);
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
  if (map === 'outdoor') {
    context.fillStyle = '#a9cfe6';
    context.fillRect(0, 0, size, size);
    context.fillStyle = '#ebeed4';
    traceLand(pen, cells);
    context.fill('evenodd');
    context.strokeStyle = '#a8896a';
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

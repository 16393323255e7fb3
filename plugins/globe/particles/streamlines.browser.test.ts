import { vec3 } from 'gl-matrix';
import { expect, test } from 'vitest';
import { WorkerPool } from '../../shared/map/worker-pool/index';
import { dirToPlace, placeToDir } from '../engine/GlobeUtils';
import { getPP } from './ParticleParams';
import { createFadeTable, scalePos, type StreamRequest, type StreamTile } from './streamlines';

const startWorker = () => new Worker(new URL('./particleWorker.ts', import.meta.url), { type: 'module' });
const dirToCam = placeToDir({ lat: 10, lon: 170 });

/** A west wind of 10 m/s everywhere. */
const request: StreamRequest = {
  vectors: [new Float32Array(256 * 256 * 2).map((_, index) => (index % 2 ? 0 : 10))],
  dirToCam,
  pp: { ...getPP('wind', 800), density: 15 },
};

test('streamlines follow the wind, the nearest tile first, and a task that is called off makes way', async () => {
  const pool = new WorkerPool<StreamRequest, StreamTile>(startWorker, 1);
  const [old, tiles]: [StreamTile[], StreamTile[]] = [[], []];
  const controller = new AbortController();
  const onStep = (tile: StreamTile) => {
    old.push(tile);
    controller.abort();
  };
  await Promise.all([
    pool.processInWorker(request, { signal: controller.signal, onStep }),
    pool.processInWorker(request, { onStep: (tile) => tiles.push(tile) }),
  ]);
  expect([old.length, tiles.length]).toEqual([1, 88]);
  expect(old[0]!.vertices).toEqual(tiles[0]!.vertices);
  expect(vec3.dot(tiles[0]!.pos0, dirToCam)).toBeGreaterThan(0.99);

  const { vertices, pos0, vertsPP, sum } = tiles[0]!;
  const shorts = new Int16Array(vertices.buffer);
  const getPlace = (vertex: number) =>
    dirToPlace([0, 1, 2].map((axis) => pos0[axis]! + shorts[6 * vertex + axis]! / scalePos) as vec3);
  for (let line = 0; line < sum; line++) {
    const [from, to] = [getPlace(line * vertsPP), getPlace((line + 1) * vertsPP - 1)];
    const eastwards = ((to.lon - from.lon + 360) % 360) * Math.cos((from.lat * Math.PI) / 180);
    expect([to.lat - from.lat, eastwards]).toEqual([expect.closeTo(0, 1), expect.closeTo(4.125, 1)]);
  }
  expect(createFadeTable(getPP('wind', 800))).toEqual([8, 90, 173, ...Array(19).fill(255), 173, 90, 8]);
});

test('a task that fails, a worker that fails and a browser without workers leave nobody waiting', async () => {
  const broken = () => new Worker(URL.createObjectURL(new Blob(['throw new Error("broken")'])));
  const starters = [
    () => {
      throw new Error('no workers');
    },
    () => {
      const worker = broken();
      worker.addEventListener('error', (event) => event.preventDefault());
      return worker;
    },
    startWorker,
  ];
  const pool = new WorkerPool<StreamRequest, StreamTile>(() => starters.shift()!(), 1);
  await expect(pool.processInWorker(request)).rejects.toThrow('no workers');
  await expect(pool.processInWorker(request)).rejects.toThrow('broken');
  await expect(pool.processInWorker({} as StreamRequest)).rejects.toThrow('TypeError');
  await expect(pool.processInWorker(request)).resolves.toBeUndefined();
});

/*
 * Traces streamlines in real browser workers. The first test sends one request twice, calls off
 * the first run and checks the lines of the second against a steady west wind. The second test
 * lets workers fail in several ways and checks when the results come all the same. Both rely on
 * this request giving 88 tiles.
 */
import { vec3 } from 'gl-matrix';
import { expect, test, vi } from 'vitest';
import { WorkerPool } from '../../shared/map/worker-pool/index';
import { dirToPlace, placeToDir } from '../engine/GlobeUtils';
import { getPP } from './ParticleParams';
import {
  createFadeTable,
  scalePos,
  type StreamRequest,
  type StreamTile,
  traceStreamlines,
} from './streamlines';

/** As in the oldest engines, some functions of lists are missing. */
function startWorker(): Worker {
  const { href } = new URL('./particleWorker.ts?worker_file&type=module', import.meta.url);
  // Imports are evaluated in order, so the method is gone before the worker's own module runs.
  const script = `import "data:text/javascript,delete Array.prototype.toSorted"; import "${href}"`;
  return new Worker(URL.createObjectURL(new Blob([script], { type: 'text/javascript' })), { type: 'module' });
}
/**
 * Close to the date line, so that lines near the camera may cross it.
 */
const dirToCam = placeToDir({ lat: 10, lon: 170 });

/** A west wind of 10 m/s everywhere. */
const request: StreamRequest = {
  vectors: [new Float32Array(256 * 256 * 2).map((_, index) => (index % 2 ? 0 : 10))],
  dirToCam,
  pp: { ...getPP('wind', 800), density: 15 },
};

test('streamlines follow the wind, the nearest tile first, and a task that is called off makes way', async () => {
  const pool = new WorkerPool(traceStreamlines, startWorker, 1);
  const [old, tiles]: [StreamTile[], StreamTile[]] = [[], []];
  const controller = new AbortController();
  // Calls its own task off at the first tile, which must therefore stay the only one.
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
  // A vertex is 12 bytes, or 6 shorts, and its position is the first three.
  const getPlace = (vertex: number) =>
    dirToPlace([0, 1, 2].map((axis) => pos0[axis]! + shorts[6 * vertex + axis]! / scalePos) as vec3);
  for (let line = 0; line < sum; line++) {
    const [from, to] = [getPlace(line * vertsPP), getPlace((line + 1) * vertsPP - 1)];
    // The remainder keeps a line over the date line short: from 179 to -178 is (-357 + 360) % 360
    // = 3 degrees. The cosine turns degrees of longitude into degrees along the surface.
    const eastwards = ((to.lon - from.lon + 360) % 360) * Math.cos((from.lat * Math.PI) / 180);
    // A precision of 1 allows a difference below 0.05 degrees.
    expect([to.lat - from.lat, eastwards]).toEqual([expect.closeTo(0, 1), expect.closeTo(4.125, 1)]);
  }
  // 24 segments have 25 vertices: a margin of 3 at both ends and 19 at full strength between them.
  expect(createFadeTable(getPP('wind', 800))).toEqual([8, 90, 173, ...Array(19).fill(255), 173, 90, 8]);
});

test('where a worker fails the page does its work, unless that has gone with it', async () => {
  const startBroken = () => {
    const worker = new Worker(URL.createObjectURL(new Blob(['throw new Error("broken")'])));
    // Keeps the intended error from being reported as an uncaught one.
    worker.addEventListener('error', (event) => event.preventDefault());
    return worker;
  };
  // Taken one by one as workers are started; when the list is empty, `startWorker` gives one that
  // works.
  const starters = [
    () => undefined,
    () => new Worker('https://elsewhere.example/'),
    startBroken,
    startBroken,
  ];
  const pool = new WorkerPool(traceStreamlines, () => (starters.shift() ?? startWorker)(), 1);
  for (const starter of ['no workers', 'a host that gives none', 'a broken script']) {
    const onStep = vi.fn();
    await pool.processInWorker(request, { onStep });
    expect(onStep, starter).toHaveBeenCalledTimes(88);
  }
  // A transferred buffer has gone to the worker that broke, so the page cannot repeat the task and
  // the worker's error must come through.
  const transfer = [new ArrayBuffer(8)];
  await expect(pool.processInWorker(request, { transfer })).rejects.toThrow('broken');
  // A request that fails in the tracing itself rejects as well, and must leave the pool fit for
  // the next task.
  await expect(pool.processInWorker({} as StreamRequest)).rejects.toThrow('TypeError');
  await expect(pool.processInWorker(request)).resolves.toBeUndefined();
});

import { fork } from 'node:child_process';
import { mkdirSync, writeFileSync } from 'node:fs';
import { availableParallelism } from 'node:os';
import { drawBaseMap } from '../../sandbox/maps/drawBaseMap.ts';

// The tiles that the app ships itself, drawn for dense screens, since a phone starts with them.
const highestZoom = 6;
/** Up to here the tiles are part of what the first weather waits for. */
const startZoom = 5;
const size = 512;
const target = new URL('../../tiles/', import.meta.url);

async function drawColumn(z: number, x: number) {
  mkdirSync(new URL(`${z}/${x}/`, target), { recursive: true });
  for (let y = 0; y < 2 ** z; y++) {
    const picture = await drawBaseMap('darkmap', { z, x, y, size }, 'countries', {
      level: 9,
      isCoarse: z <= startZoom,
    });
    writeFileSync(new URL(`${z}/${x}/${y}.png`, target), picture);
  }
}

const columns: [number, number][] = [];
for (let z = 0; z <= highestZoom; z++) for (let x = 0; x < 2 ** z; x++) columns.push([z, x]);

const [part, parts] = process.argv.slice(2).map(Number);
if (parts) {
  for (let i = part!; i < columns.length; i += parts) await drawColumn(...columns[i]!);
} else {
  const count = availableParallelism();
  for (let i = 0; i < count; i++) fork(import.meta.filename, [String(i), String(count)]);
}

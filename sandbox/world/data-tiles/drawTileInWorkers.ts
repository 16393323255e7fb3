import { gridSize } from './dataTile';
import { createTileFields, type TileRequest } from './drawDataTile';
import { findIdleWorkers, runInWorker } from '../runInWorker';

/** Draws a data tile beside the server's own thread; a tile that comes alone is shared among the idle workers. */
export async function drawTileInWorkers(key: number, request: TileRequest): Promise<Buffer | undefined> {
  const idle = findIdleWorkers();
  if (idle.length < 2) return runInWorker('drawDataTile', key, request);
  const fields = createTileFields();
  const getRow = (band: number) => Math.round((band * gridSize) / idle.length);
  await Promise.all(
    idle.map((worker, band) =>
      runInWorker('readTileRows', worker, request, fields, [getRow(band), getRow(band + 1)]),
    ),
  );
  return runInWorker('drawDataTile', key, request, fields);
}

import { drawBaseMap, drawLandMask } from '../maps/drawBaseMap';
import { drawLandscape } from '../maps/drawLandscape';
import { drawWebcam } from '../stations/drawWebcam';
import { buildCityForecast } from './cityForecast';
import { drawDataTile } from './drawDataTile';
import { drawIsolines } from './isolines';
import { buildForecastArchive, buildPointForecast } from './pointForecast';
import { getTerrain } from './terrain';

/** What the workers do; arguments and results are plain data. */
const tasks = {
  buildCityForecast,
  buildForecastArchive,
  buildPointForecast,
  drawBaseMap,
  drawDataTile,
  drawIsolines,
  drawLandMask,
  drawLandscape,
  drawWebcam,
};
export type Tasks = typeof tasks;

export interface Order {
  id: number;
  task: keyof Tasks;
  args: unknown[];
}

export type Outcome = { id: number; result: unknown } | { id: number; error: string };

// Ready before the first order.
getTerrain();

process.on('message', ({ id, task, args }: Order) => {
  const run = tasks[task] as (...args: unknown[]) => unknown;
  const answer = (outcome: Outcome) => process.connected && process.send!(outcome);
  Promise.resolve()
    .then(() => run(...args))
    .then(
      (result) => answer({ id, result }),
      (error: unknown) => answer({ id, error: error instanceof Error ? error.stack! : String(error) }),
    );
});
process.on('disconnect', () => process.exit());

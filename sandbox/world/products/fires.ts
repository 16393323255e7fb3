import { burning, cities } from '../atmosphere/pollution';
import { toLatitude } from '../mercator';
import { hashNumber } from '../noise';
import { hourMs } from '../atmosphere/systems';
import { getTerrain, sampleRaster } from '../terrain';

const candidates = 90_000;
/** Cells along one edge of the grid by which the app finds a fire under the pointer. */
const pickingCells = 512;

/** Columns of one length, one entry a fire. */
export interface Fires {
  /** MW */
  frp: number[];
  lat: number[];
  lon: number[];
  /** km² */
  fireArea: number[];
  scanDate: string[];
  tileX: number[];
  tileY: number[];
}

/** Fires that burn in a tile on the day before `ts`; with `strongOnly` the small ones are left out. */
export function findFires(
  ts: number,
  { z, x, y }: { z: number; x: number; y: number },
  strongOnly: boolean,
): Fires {
  const fires: Fires = { frp: [], lat: [], lon: [], fireArea: [], scanDate: [], tileX: [], tileY: [] };
  const { land } = getTerrain();
  const day = Math.floor(ts / hourMs / 24);
  for (let fire = 0; fire < candidates; fire++) {
    // Each candidate burns for some days in every few weeks.
    const cycle = 9 + Math.floor(30 * hashNumber(fire, 1));
    const turn = Math.floor((day + fire) / cycle);
    if ((day + fire) % cycle > 1 + 6 * hashNumber(fire, 2, turn)) continue;
    const unitX = hashNumber(fire, 3, turn);
    const unitY = 0.15 + 0.62 * hashNumber(fire, 4, turn);
    if (Math.floor(unitX * 2 ** z) !== x || Math.floor(unitY * 2 ** z) !== y) continue;
    const lat = toLatitude(unitY);
    const lon = unitX * 360 - 180;
    const likely = 0.012 + sampleRaster(burning, lat, lon) ** 2 * 0.55 - 0.2 * sampleRaster(cities, lat, lon);
    if (hashNumber(fire, 5, turn) > likely || sampleRaster(land, lat, lon) < 250) continue;
    const power = 3 + 900 * hashNumber(fire, 6, turn) ** 7;
    if (strongOnly && power < 9) continue;
    fires.frp.push(Math.round(power * 10) / 10);
    fires.lat.push(Math.round(lat * 1e4) / 1e4);
    fires.lon.push(Math.round(lon * 1e4) / 1e4);
    fires.fireArea.push(Math.round(power * (1 + 3 * hashNumber(fire, 7, turn)) * 2) / 100);
    fires.scanDate.push(new Date(ts - hashNumber(fire, 8, day) * 24 * hourMs).toISOString());
    fires.tileX.push(Math.floor(pickingCells * unitX));
    fires.tileY.push(Math.floor(pickingCells * unitY));
  }
  return fires;
}

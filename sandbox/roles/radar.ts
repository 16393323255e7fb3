/*
 * Serves radar frames for a live and an archive tree of addresses, with the lists that tell a
 * client which frames exist. One tile handler, made once for each tree, checks time, file and
 * zoom, then has a worker draw either the flow or the echoes. A live frame has two states, before
 * and after its revision, and they differ only where a tile touches a late radar. The lists and
 * the tiles must therefore reckon with the same delays.
 */
import { createTileStore } from '../maps/tileStore';
import { readTile } from '../server/readTile';
import { RequestError, type Role, type Route } from '../server/routes';
import {
  dayMs,
  floorTo,
  getArchiveRange,
  listTimes,
  minuteMs,
  readFrameTime,
  readRevisionTime,
  toIso,
} from '../sky/frameTimes';
import { findSitesOfTile, getRadarSites } from '../sky/radarSites';
import type { Tile } from '../sky/tileGrid';
import { runInWorker } from '../world/runInWorker';

const stepMs = 5 * minuteMs;
const hourMs = 60 * minuteMs;
/** A frame comes out so long after its time, and once more when the late radar has reported. */
const publishedAfterMs = 30_000;
const revisedAfterMs = 150_000;
/**
 * Zoom of the grid in which the live list names the cells that have radar: 16 by 16.
 */
const cellZoom = 4;
const live = { quantization: 32, dataZoom: 7, flowZoom: 5 };
const archive = { quantization: 24, dataZoom: 6, flowZoom: 4 };

const listCoverage = () => getRadarSites().flatMap(({ lat, lon, rangeKm }) => [lat, lon, rangeKm]);
const hasLateSite = (tile: Tile) => findSitesOfTile(tile).some(({ trouble }) => trouble === 'late');

/** The radars of the world's cities, joined into one picture every five minutes. */
export const radar: Role = ({ now }) => {
  const getTile = createTileStore(64 * 1024 * 1024);
  let cells: (Tile & { isLate: boolean })[] | undefined;

  // Worked out on the first call and kept, since it does not depend on the clock. Index 35 is x =
  // 35 % 16 = 3 and y = 35 >> 4 = 2; cells that no radar reaches are dropped.
  const listCells = () =>
    (cells ??= Array.from({ length: 4 ** cellZoom }, (_, i) => ({
      z: cellZoom,
      x: i % 2 ** cellZoom,
      y: i >> cellZoom,
    }))
      .filter((cell) => findSitesOfTile(cell).length)
      .map((cell) => ({ ...cell, isLate: hasLateSite(cell) })));

  /** Both pictures come from one piece of work, and are kept as one: the length of the first, then both. */
  async function getEchoes(ts: number, tile: Tile, isRevised: boolean) {
    const { z, x, y } = tile;
    // The revision is part of the key, otherwise the early picture would go on being served after
    // the late radar has reported.
    const both = await getTile(`${ts}/${z}/${x}/${y}/${isRevised}`, async () => {
      const drawn = await runInWorker('drawEchoes', x + 2 * y, ts, tile, findSitesOfTile(tile), isRevised);
      return Buffer.concat([
        Buffer.from(Uint32Array.of(drawn.reflectivity.length).buffer),
        drawn.reflectivity,
        drawn.ptype,
      ]);
    });
    // Undoes the packing above: with a first length of 1000, reflectivity is bytes 4 to 1003 and
    // ptype starts at 1004. Both are views into the kept buffer, so callers must not write to
    // them.
    const end = 4 + both.readUInt32LE(0);
    return { reflectivity: both.subarray(4, end), ptype: both.subarray(end) };
  }

  const serveTile =
    ({ quantization, dataZoom, flowZoom }: typeof live): Route =>
    async (request) => {
      const { year, month, day, time, file = '' } = request.params;
      const ts = readFrameTime(`${year}${month}${day}${time}`, stepMs, now());
      const tile = readTile(request);
      const isFlow = file === 'opticalflow.png' || file === 'nowcast.webp';
      const isEcho = file === 'reflectivity.webp' || file === 'ptype.png';
      // Flow files end at a lower zoom than echoes, for instance 5 against 7 in the live tree. An
      // unknown or missing file name ends here too.
      if (!(isFlow || isEcho) || tile.z < 3 || tile.z > (isFlow ? flowZoom : dataZoom)) {
        throw new RequestError(404, `There is no "${file}" at zoom ${tile.z}`);
      }
      // A tile without a late radar counts as revised from the start, so it is drawn once and may
      // be cached for a day at once.
      const isRevised = readRevisionTime(request, now()) >= ts + revisedAfterMs || !hasLateSite(tile);
      // Flow is kept under the whole path, which keeps live and archive apart although they differ
      // in quantization.
      const body = isFlow
        ? await getTile(request.path, () =>
            runInWorker('drawRadarFlow', tile.x + 2 * tile.y, { ...tile, ts, stepMs, quantization }),
          )
        : (await getEchoes(ts, tile, isRevised))[file === 'ptype.png' ? 'ptype' : 'reflectivity'];
      return { body, type: 'image/png', maxAgeSeconds: isRevised ? 86_400 : undefined };
    };

  return {
    'GET /radar2/composite/minifest2.json': () => {
      // The newest frame is the last one whose 30 seconds have passed: at 15:05:20 it is still
      // 15:00, at 15:05:30 it is 15:05.
      const newest = floorTo(now() - publishedAfterMs, stepMs);
      const published = newest + publishedAfterMs;
      // Moves on once more within a frame, for 15:05 from 15:05:30 to 15:07:30. Only cells with a
      // late radar carry the second time, so a client can leave the others alone.
      const update = now() >= newest + revisedAfterMs ? newest + revisedAfterMs : published;
      const flowTimes = listTimes(newest - 90 * minuteMs, newest, stepMs);
      return {
        body: {
          update: toIso(update),
          optical_flows: flowTimes.map((ts) => [toIso(ts), toIso(ts + publishedAfterMs)]),
          nowcasts: [[toIso(newest), toIso(published)]],
          nowcast_quant_factor: live.quantization,
          zoom: cellZoom,
          tiles: listCells().map(({ x, y, isLate }) => [
            x,
            y,
            toIso(isLate ? update : published),
            toIso(newest - stepMs),
          ]),
        },
      };
    },
    'GET /radar2/composite/coverage.json': () => ({ body: listCoverage(), maxAgeSeconds: 3600 }),
    'GET /radar2/composite/:year/:month/:day/:time/:z/:x/:y/:file': serveTile(live),

    'GET /radar2/archive/composite/minifest2.json': () => ({ body: getArchiveRange(now()) }),
    'GET /radar2/archive/composite/:year/:month/:day/day_coverage.json': ({ params }) => {
      const midnight = readFrameTime(`${params.year}${params.month}${params.day}`, dayMs, now());
      // The range ends at 23:00, an hour short of the next midnight, which belongs to another day.
      const times = listTimes(midnight, midnight + dayMs - hourMs, hourMs);
      return {
        body: {
          coverage: listCoverage(),
          max_zoom: archive.dataZoom,
          max_opticalflow_zoom: archive.flowZoom,
          optical_flows: times.map((ts) => [[toIso(ts)], archive.quantization]),
        },
        maxAgeSeconds: 3600,
      };
    },
    'GET /radar2/archive/composite/:year/:month/:day/:time/:z/:x/:y/:file': serveTile(archive),
  };
};

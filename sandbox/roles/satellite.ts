/*
 * Serves cloud pictures and flow tiles, together with the list of frames and the age map that
 * describe them. The same tile handler answers live and archive addresses. Five sectors share out
 * the longitudes; the easternmost delivers late, and any of them can be switched off through `PUT
 * /outage`. That outage is the one piece of state that requests change, and it is held by the
 * role, so tiles and list follow it together.
 */
import { createTileStore } from '../maps/tileStore';
import { requireOwnOrigin } from '../server/origins';
import { readTile } from '../server/readTile';
import { RequestError, type Role, type Route } from '../server/routes';
import { coldestKelvin, farthestLat, warmestKelvin } from '../sky/drawClouds';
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
import { findProvider } from '../sky/providers';
import { encodePng } from '../world/data-tiles/encodePng';
import { runInWorker } from '../world/runInWorker';

const stepMs = 10 * minuteMs;
/** A frame comes out so long after its time, and once more when the late satellite's picture is in. */
const publishedAfterMs = 3 * minuteMs;
const revisedAfterMs = 7 * minuteMs;
const quantization = 32;
/**
 * The only two zooms that have flow tiles, not the ends of a range.
 */
const flowZooms = [2, 4];
const dataZoom = 7;
const ageMapCells = 8;
/** The late satellite sees the world from this share of the map's width on. */
const lateFromX = 7 / 8;

/**
 * The sectors join without a gap from -180 to 180. The last begins at 135 degrees, which is the
 * 7/8 of the map's width from which pictures come late.
 */
const satellites = [
  { region: 'america_west', west: -180, east: -105 },
  { region: 'america_east', west: -105, east: -35 },
  { region: 'africa_europe', west: -35, east: 60 },
  { region: 'asia_west', west: 60, east: 135 },
  { region: 'asia_east', west: 135, east: 180 },
].map((sector, index) => ({ ...sector, name: `sample-${index + 1}` }));

/** Five satellites above the equator, joined into one picture every ten minutes. */
export const satellite: Role = ({ now }) => {
  const getTile = createTileStore(64 * 1024 * 1024);
  const getNewest = () => floorTo(now() - publishedAfterMs, stepMs);
  // With `Infinity` as its start no frame is affected, so there is no outage at first.
  let outage = { regions: [] as unknown[], since: Infinity };
  const listFailed = (ts: number) =>
    satellites.filter(({ region }) => ts >= outage.since && outage.regions.includes(region));

  const serveTile: Route = async (request) => {
    const { file, time = '' } = request.params;
    const ts = readFrameTime(time, stepMs, now());
    const tile = readTile(request);
    const { z, x, y } = tile;
    // Flow takes no notice of outages or late pictures, so its path alone is enough of a key.
    if (file === 'opticalflow.jpg' && flowZooms.includes(z)) {
      const order = { ...tile, ts, stepMs, quantization };
      const body = await getTile(request.path, () => runInWorker('drawSatelliteFlow', x + 2 * y, order));
      return { body, type: 'image/png', maxAgeSeconds: 86_400 };
    }
    if (file !== 'visir.png' || z < 3 || z > dataZoom) {
      throw new RequestError(404, `There is no "${file}" at zoom ${z}`);
    }
    // Until its picture is in, the one before stands in for it.
    const isLate = x / 2 ** z >= lateFromX && readRevisionTime(request, now()) < ts + revisedAfterMs;
    // A late tile asks for the frame ten minutes earlier and so shares that frame's key, provided
    // the gaps are equal. At zoom 3 this concerns only x = 7.
    const seenAt = isLate ? ts - stepMs : ts;
    // Judged by the frame asked for, not by `seenAt`, so an outage shows even where the earlier
    // picture stands in.
    const gaps = listFailed(ts).map(({ west, east }): [number, number] => [west, east]);
    // The gaps belong in the key, for example `-180,-105` for america_west. Without them, pictures
    // drawn before an outage would still be served during it, and the other way round.
    const body = await getTile(`${seenAt}/${z}/${x}/${y}/${gaps.join()}`, () =>
      runInWorker('drawClouds', x + 2 * y, seenAt, tile, gaps),
    );
    // An outage may still change the newest frame.
    return { body, type: 'image/png', maxAgeSeconds: ts < getNewest() && !gaps.length ? 86_400 : undefined };
  };

  return {
    'GET /satellite/composite.json': (request) => {
      const newest = getNewest();
      const times = listTimes(newest - dayMs, newest, stepMs);
      // Each frame is listed once for every update that has happened. At 15:14 the 15:10 frame has
      // its first entry, from 15:13, but not yet the one due at 15:17. The newest frame has at
      // least one entry, which the `hash` below relies on.
      const images = times.flatMap((ts) => {
        const failed = listFailed(ts);
        const sources = satellites.filter((one) => !failed.includes(one)).map(({ name }) => ({ sat: name }));
        return [ts + publishedAfterMs, ts + revisedAfterMs]
          .filter((update) => update <= now())
          .map((update) => ({ frame_time: toIso(ts), update_time: toIso(update), sources }));
      });
      return {
        body: {
          images,
          step: stepMs / minuteMs,
          flows: times.map((ts) => [toIso(ts)]),
          flow_step: stepMs / minuteMs,
          flow_zooms: flowZooms,
          flow_quant_factor: quantization,
          zoom: dataZoom,
          t_min: coldestKelvin,
          t_max: warmestKelvin,
          hash: `${images.at(-1)!.update_time} ${outage.regions.join()}`,
          age_map_resolution: 60,
          satellites: satellites.map(({ name, west, east }) => ({
            name,
            extents: [west, -farthestLat, east, farthestLat],
            provider: findProvider('satellite', west, request),
          })),
          composite_groups: satellites.map(({ name, region }) => ({
            members: [name],
            outage_region: region,
          })),
        },
      };
    },
    'GET /satellite/composite/:time/age_map.png': async ({ params }) => {
      const isRevised = now() >= readFrameTime(params.time!, stepMs, now()) + revisedAfterMs;
      // One byte for each of the 64 cells, in minutes. Only column 7 reaches 7/8, so it alone
      // changes from 3 to 7 once the frame is revised.
      const minutes = Uint8Array.from({ length: ageMapCells ** 2 }, (_, i) => {
        const isLate = (i % ageMapCells) / ageMapCells >= lateFromX;
        return (isLate && isRevised ? revisedAfterMs : publishedAfterMs) / minuteMs;
      });
      return { body: await encodePng(minutes, ageMapCells, ageMapCells, 1), type: 'image/png' };
    },
    'GET /satellite/composite/:time/:z/:x/:y/:file': serveTile,
    'GET /satellite/archive/range.json': () => ({ body: { ...getArchiveRange(now()), step: 60 } }),
    'GET /satellite/archive/composite/:time/:z/:x/:y/:file': serveTile,

    /** Takes a list of regions, whose satellites are missing from the newest frame on; an empty one ends it. */
    'PUT /outage': ({ json, headers }) => {
      requireOwnOrigin(headers);
      const regions = json<unknown>();
      const known = satellites.map(({ region }) => region);
      // An empty list passes, since `every` is true for it; no sector is then found in `regions`,
      // which ends the outage.
      if (!Array.isArray(regions) || !regions.every((region: string) => known.includes(region))) {
        throw new RequestError(400, `Expected a list of some of ${known.join(', ')}`);
      }
      // List and start are replaced together, so frames older than the newest one no longer count
      // as failed, even if an earlier outage had covered them.
      outage = { regions, since: getNewest() };
      return {};
    },
  };
};

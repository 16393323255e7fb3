import type { Tile } from '../composites/tileGeometry';
import {
  createArchiveWindow,
  createLiveWindow,
  getFrameStepMs,
  sortTimes,
  type FrameCalendar,
} from './FrameCalendar';
import type { ArchiveRange, SatelliteManifest } from './manifests';
import type { SatelliteAgeMap } from './SatelliteAgeMap';

export interface SatelliteCalendar extends FrameCalendar {
  /** Brightness temperatures in K at the ends of the infrared band. */
  tMin?: number;
  tMax?: number;
  flowZooms: number[];
  maxDataZoom: number;
  satellites: SatelliteManifest['satellites'];
  /** By frame: when it was last drawn, where, and what of it has changed since the calendar before. */
  updateTimeTsMap: Map<number, number>;
  ageMaps: Map<number, SatelliteAgeMap>;
  dirtyTiles: Map<number, Tile[]>;
}

const deepestDataZoom = 7;

const readManifest = (manifest: SatelliteManifest) => ({
  tMin: manifest.t_min,
  tMax: manifest.t_max,
  flowZooms: manifest.flow_zooms,
  flowStepMinutes: manifest.flow_step,
  flowQuantizationFactor: manifest.flow_quant_factor,
  satellites: manifest.satellites,
  updateTimeTsMap: new Map<number, number>(),
  ageMaps: new Map<number, SatelliteAgeMap>(),
  dirtyTiles: new Map<number, Tile[]>(),
});

/** Without its age maps yet. */
export function createStandardCalendar(manifest: SatelliteManifest, now: number): SatelliteCalendar {
  const thinOut = (times: number[]) => {
    const sorted = sortTimes(times);
    return sorted.filter((ts) => ts === sorted.at(-1) || ts % getFrameStepMs(ts, now) === 0);
  };
  // Of two records of a frame the later one holds.
  const updates = new Map(manifest.images.map((image) => [image.frame_time, image.update_time]));
  const dataTimes = thinOut([...updates.keys()]);
  const updateTimeTsMap = new Map(dataTimes.map((ts) => [ts, updates.get(ts)!]));
  const flowTsArray = thinOut(manifest.flows.map(([ts]) => ts));
  return {
    ...readManifest(manifest),
    ...createLiveWindow(dataTimes, manifest.step, now),
    flowTsArray,
    maxDataZoom: deepestDataZoom,
    updateTimeTsMap,
    hash: [manifest.hash, manifest.flow_quant_factor, flowTsArray.at(-1), ...updateTimeTsMap].join('|'),
  };
}

/** The archive goes back a year at most, and no further than `earliestTs`. */
export function createArchiveCalendar(
  range: ArchiveRange,
  manifest: SatelliteManifest,
  dayTs: number,
  now: number,
  earliestTs = 0,
): SatelliteCalendar {
  const today = new Date(now);
  const yearAgo = new Date(today.getFullYear() - 1, today.getMonth(), today.getDate()).getTime();
  const minDate = Math.min(Math.max(range.minDate, earliestTs, yearAgo), range.maxDate);
  return {
    ...readManifest(manifest),
    ...createArchiveWindow({ ...range, minDate }, dayTs),
    maxDataZoom: manifest.zoom,
  };
}

/** Who runs the first satellite that sees a place. */
export const getSatelliteMetadataForLatLon = ({ satellites }: SatelliteCalendar, lat: number, lon: number) =>
  satellites.find(
    ({ extents: [west, south, east, north] }) => south <= lat && lat <= north && west <= lon && lon <= east,
  )?.provider;

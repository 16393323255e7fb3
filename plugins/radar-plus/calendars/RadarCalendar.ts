/*
 * Turns the manifest of the live radar, or what is known of archive days, into a calendar of
 * frames, flow and tiles. Both ways take their window from `FrameCalendar` and add what only radar
 * has. The live way also compares its cells with the former calendar to find the tiles that have
 * changed; the archive has neither cells nor dirty tiles.
 */
import type { Tile } from '../composites/tileGeometry';
import { dayMs, minuteMs } from '../player/timelineScale';
import {
  createArchiveWindow,
  createLiveWindow,
  getFrameStepMs,
  sortTimes,
  type FrameCalendar,
} from './FrameCalendar';
import type { ArchiveRange, DayCoverage, RadarMinifest } from './manifests';

export interface RadarCell extends Tile {
  updateTs: number;
  /** Later frames may still change. */
  settledTs: number;
}

export interface RadarCalendar extends FrameCalendar {
  dataMaxZoom: number;
  flowMaxZoom: number;
  cells: RadarCell[];
  /** Cells in which the newest frame has changed since the calendar before. */
  dirtyDataTiles: Tile[];
  /** When each flow frame was last updated, and the nowcast. */
  flowMaxTimes: Map<number, number>;
  nowcastMaxT?: number;
  /** Of archive days: the radars of that time, and the frames with a quantisation of their own. */
  coverage?: number[];
  flowQuantizationFactors?: Map<number, number>;
}

const stepMinutes = 5;
const deepestDataZoom = 7;
const deepestFlowZoom = 5;
const usualArchiveZoom = 6;

export function createFromMinifest(
  minifest: RadarMinifest,
  former: RadarCalendar | null,
  now: number,
): RadarCalendar {
  // An update at 10:37:20 belongs to the frame of 10:35.
  const refTimeTs = Math.floor(minifest.update / (stepMinutes * minuteMs)) * stepMinutes * minuteMs;
  const dataTimes: number[] = [];
  for (let ts = refTimeTs; ts >= refTimeTs - dayMs;) {
    dataTimes.unshift(ts);
    const stepMs = getFrameStepMs(ts, now);
    // The next older frame lies on the grid of the present step: with 15 minutes, 09:35 leads to
    // 09:20 and down to 09:15. The step depends on the age, so it is looked up anew for each
    // frame.
    ts = Math.floor((ts - stepMs) / stepMs) * stepMs;
  }
  const flowMaxTimes = new Map(minifest.optical_flows);
  const flowTimes = sortTimes(flowMaxTimes.keys());
  const cells = minifest.tiles.map(([x, y, updateTs, settledTs]) => ({
    x,
    y,
    z: minifest.zoom,
    updateTs,
    settledTs,
  }));
  // Only a revision of the same live frame has dirty tiles; a later frame is new as a whole.
  const isRevision = former?.refTimeTs === refTimeTs && !former.isArchive;
  // A cell that the former calendar lacks yields undefined here and so counts as changed.
  const formerUpdates = new Map(former?.cells.map(({ x, y, updateTs }) => [`${x}/${y}`, updateTs]));
  return {
    ...createLiveWindow(dataTimes, stepMinutes, now),
    flowTsArray: [...dataTimes.filter((ts) => ts < (flowTimes[0] ?? Infinity)), ...flowTimes],
    flowStepMinutes: stepMinutes,
    flowQuantizationFactor: minifest.nowcast_quant_factor,
    dataMaxZoom: deepestDataZoom,
    flowMaxZoom: deepestFlowZoom,
    cells,
    dirtyDataTiles: cells
      .filter(({ x, y, updateTs }) => isRevision && formerUpdates.get(`${x}/${y}`) !== updateTs)
      .map(({ x, y, z }) => ({ x, y, z })),
    flowMaxTimes,
    nowcastMaxT: minifest.nowcasts.at(-1)?.[1],
    hash: JSON.stringify(minifest),
  };
}

/** `days` tell of the days of UTC that the window touches, as far as they could be loaded. */
export function createFromArchiveMinifest(
  range: ArchiveRange,
  dayTs: number,
  days: DayCoverage[],
): RadarCalendar {
  // A window over two days goes only as deep as the shallower one: 7 and 6 give 6.
  const dataZooms = days.flatMap((day) => day.max_zoom ?? []).filter((zoom) => zoom < 16);
  const window = createArchiveWindow(range, dayTs);
  // The count of days is in the hash so that a day that loads only later makes a calendar that the
  // loader publishes.
  return {
    ...window,
    flowStepMinutes: stepMinutes,
    flowQuantizationFactor: 32,
    dataMaxZoom: dataZooms.length ? Math.min(...dataZooms) : usualArchiveZoom,
    flowMaxZoom: Math.min(deepestFlowZoom, ...days.flatMap((day) => day.max_opticalflow_zoom ?? [])),
    cells: [],
    dirtyDataTiles: [],
    flowMaxTimes: new Map(),
    coverage: days.flatMap((day) => day.coverage),
    flowQuantizationFactors: new Map(
      days.flatMap((day) => day.optical_flows).map(([[ts], factor]) => [ts, factor]),
    ),
    hash: `${window.hash}|${days.length}`,
  };
}

/*
 * Describes where the satellite composites get their tiles and how these are prepared. There are
 * two kinds, picture data and motion, both in the folder of their frame. Data addresses can also
 * carry the time of a tile's state, taken from the calendar's age maps, while motion addresses
 * never do. The same motion source serves between frames and for the nowcast.
 */
import { servers } from '@kovraCore';
import { formatMaxTime, splitTime } from '../calendars/FrameCalendar';
import type { SatelliteCalendar } from '../calendars/SatelliteCalendar';
import type { CompositeParams } from '../composites/CompositeFrame';
import { checkerboardCellPx } from './checkerboard';
import preprocessData from './preprocessData.frag.glsl?raw';
import preprocessFlow from './preprocessFlow.frag.glsl?raw';

type Source = CompositeParams<SatelliteCalendar>;

/** The folder of a frame's files. */
export function getFrameUrl(frameTs: number, isArchive: boolean): string {
  const { year, month, day, hours, minutes } = splitTime(frameTs);
  // The seconds are a fixed "00", so a frame is told apart by its minute at the finest.
  const folder = `${isArchive ? 'archive/' : ''}composite/${year}-${month}-${day}-${hours}${minutes}00`;
  return `${servers.satellite}/satellite/${folder}`;
}

/** The newest frame is announced before all of it is there. */
const mayFollow = ({ isArchive, refTimeTs }: SatelliteCalendar, frameTs: number) =>
  !isArchive && frameTs >= refTimeTs;

/**
 * The cell size enters the shader as "32.0", because GLSL ES does not turn an integer into a float
 * by itself.
 */
const data: Source = {
  getUrl({ isArchive, ageMaps }, frameTs, tile) {
    const ageSeconds = ageMaps.get(frameTs)?.getTileAge(tile);
    // An age of 90 seconds gives a time 90,000 ms after the frame's. The test is for undefined, so
    // an age of 0 still names a state; without a known age the parameter is left out.
    const maxt = ageSeconds === undefined ? '' : `&maxt=${formatMaxTime(frameTs + 1000 * ageSeconds)}`;
    return `${getFrameUrl(frameTs, isArchive)}/${tile.z}/${tile.x}/${tile.y}/visir.png?mosaic=true${maxt}`;
  },
  mayFollow,
  getZooms: ({ maxDataZoom }) => ({ minZoom: 3, maxZoom: maxDataZoom }),
  tileSize: 256,
  tileKeepBuffer: 0.25,
  preprocessor: {
    name: 'satellite-data',
    fragment: `#define CHECKERBOARD_CELL_PX ${checkerboardCellPx}.0\n${preprocessData}`,
  },
  channels: 4,
  cellPx: 256,
  noDataColor: [0, 0, 0, 0],
};

const flow: Source = {
  getUrl: ({ isArchive }, frameTs, { z, x, y }) =>
    `${getFrameUrl(frameTs, isArchive)}/${z}/${x}/${y}/opticalflow.jpg`,
  mayFollow,
  // Motion exists at the listed zooms, whereas data has a range from 3 up to a maximum.
  getZooms: ({ flowZooms }) => ({ zooms: flowZooms }),
  preprocessor: { name: 'satellite-flow', fragment: preprocessFlow },
  channels: 4,
  cellPx: 256,
  isBoundToZoom: true,
  noDataColor: [0.5, 0.5, 0.5, 0.5],
};

export const satelliteSources = { data, flow, nowcast: flow };

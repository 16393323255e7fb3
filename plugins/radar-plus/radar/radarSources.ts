import { servers, utils } from '@kovraCore';
import { tilesOverlap } from '@tessera';
import { formatMaxTime, splitTime } from '../calendars/FrameCalendar';
import type { RadarCalendar } from '../calendars/RadarCalendar';
import type { CompositeParams } from '../composites/CompositeFrame';
import type { Tile } from '../composites/tileGeometry';
import { serverClock } from '../player/ServerClock';
import { minuteMs } from '../player/timelineScale';
import preprocessData from './preprocessData.frag.glsl?raw';
import preprocessFlow from './preprocessFlow.frag.glsl?raw';
import preprocessPtype from './preprocessPtype.frag.glsl?raw';

type Source = CompositeParams<RadarCalendar>;

const minZoom = 3;
const nowcastFile = 'nowcast.webp?multichannel=true';
/** Of older frames the server keeps only the motion of their nowcast. */
const opticalFlowMs = 90 * minuteMs;

/** `maxTs` names the state of a tile that may still change, so that no cache answers with an older one. */
function getUrl(
  { isArchive }: RadarCalendar,
  frameTs: number,
  { z, x, y }: Tile,
  file: string,
  maxTs?: number,
) {
  const { year, month, day, hours, minutes } = splitTime(frameTs);
  const frame = `${isArchive ? 'archive/' : ''}composite/${year}/${month}/${day}/${hours}${minutes}`;
  const url = `${servers.radar}/radar2/${frame}/${z}/${x}/${y}/${file}`;
  return maxTs ? utils.addQs(url, `maxt=${formatMaxTime(maxTs)}`) : url;
}

const findCells = (calendar: RadarCalendar, tile: Tile) =>
  calendar.cells.filter((cell) => tilesOverlap(cell, tile));

const mayChange = (calendar: RadarCalendar, frameTs: number, tile: Tile): boolean =>
  findCells(calendar, tile).some(({ settledTs }) => frameTs > settledTs);

function getDataMaxTime(calendar: RadarCalendar, frameTs: number, tile: Tile): number | undefined {
  if (!mayChange(calendar, frameTs, tile)) return undefined;
  return Math.max(...findCells(calendar, tile).map(({ updateTs }) => updateTs));
}

const createFrameSource = (file: string) => ({
  getUrl: (calendar: RadarCalendar, frameTs: number, tile: Tile) =>
    getUrl(calendar, frameTs, tile, file, getDataMaxTime(calendar, frameTs, tile)),
  mayFollow: mayChange,
  getZooms: ({ dataMaxZoom }: RadarCalendar) => ({ minZoom, maxZoom: dataMaxZoom }),
  tileKeepBuffer: 0.25,
});

const data: Source = {
  ...createFrameSource('reflectivity.webp?multichannel=true'),
  preprocessor: { name: 'radar-data', fragment: preprocessData },
  channels: 2,
  // The state "no data": a tile that is missing must not pass for dry weather.
  noDataColor: [1, 0, 0, 1],
};

const ptype: Source = {
  ...createFrameSource('ptype.png'),
  preprocessor: { name: 'radar-ptype', fragment: preprocessPtype },
  channels: 2,
  // Where the server has no types it knows of no snow or hail; a tile that can't be had may hold some.
  noDataColor: [0.5, 1, 0, 1],
  unknownColor: [0.5, 0, 0, 1],
};

const flow: Source = {
  getUrl(calendar, frameTs, tile) {
    const isOptical =
      calendar.isArchive || (serverClock.now() - frameTs <= opticalFlowMs && frameTs <= calendar.refTimeTs);
    const file = isOptical ? 'opticalflow.png' : nowcastFile;
    return getUrl(calendar, frameTs, tile, file, calendar.flowMaxTimes.get(frameTs));
  },
  mayFollow: mayChange,
  getZooms: ({ flowMaxZoom }) => ({ minZoom, maxZoom: flowMaxZoom }),
  preprocessor: { name: 'radar-flow', fragment: preprocessFlow },
  channels: 2,
  cellPx: 256,
  isBoundToZoom: true,
  noDataColor: [0, 0, 0, 0],
};

const nowcast: Source = {
  ...flow,
  channels: 4,
  // Blue: the motion can't be had, and so nobody knows what comes.
  unknownColor: [0, 0, 1, 1],
  getUrl: (calendar, frameTs, tile) => getUrl(calendar, frameTs, tile, nowcastFile, calendar.nowcastMaxT),
};

export const radarSources = { data, ptype, flow, nowcast };

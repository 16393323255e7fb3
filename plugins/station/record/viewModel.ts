import { models, utils, type LatLon } from '@kovraCore';
import {
  airQualityQuantities,
  observationQuantities,
  pollutantQuantityKeys,
  timeRowQuantities,
  type Quantity,
  type StationView,
} from '../../shared/places/value-box/index';
import { createTableOffsetReader } from '../../shared/time/zone-offset/index';
import type { DaySummary, ObsData, ObservationResponse } from './ObservationResponse';
import { metarPrecipClasses } from './presentWeather';
import { averageObsInterval } from './series';

const dayPx = 210;
export const dayTitlesPx = timeRowQuantities.days.height!;

/** Where the parts of the comparison stand, in px below the hours. */
export const compareLayout = { windTop: 82, stripsTop: 108, stripPx: 15, precipPx: 30 };

export interface GraphRow {
  key: string;
  quantity: Quantity;
  top: number;
  height: number;
  /** The station does not measure it; the row stays to say so. */
  isMissing?: boolean;
}

export interface ViewOptions {
  view?: StationView;
  oneHourDetail?: boolean;
  zuluMode?: boolean;
}

/** All that is needed to draw a station; the record stays as it came. */
export interface StationViewModel
  extends Required<ViewOptions>, Pick<ObservationResponse, 'header' | 'celestial' | 'segments'> {
  id: string;
  type: string;
  /** Without columns that hold no value; an airport's `precip` holds classes of intensity. */
  obsData: ObsData;
  avgObsTime: number;
  daySummaries: DaySummary[];
  calendarData: ObservationResponse['calData'];
  start: number;
  end: number;
  /** From a time to px. */
  x: utils.Scale;
  width: number;
  height: number;
  /** Where the rows of days and hours end. */
  dataTop: number;
  rows: GraphRow[];
}

/** The models that a station is compared with: a global one gives way to its finer sister. */
export function stationModels(point: LatLon) {
  const all = models.getAllPointProducts(point);
  return all.includes('iconD2') || all.includes('iconEu') ? all.filter((model) => model !== 'icon') : all;
}

/** For each time the highest index among the pollutants, and whose it is. */
export function aqiWithDominantPollutant(data: ObsData): Required<Pick<ObsData, 'aqi' | 'pollutant'>> {
  const worst = data.ts.map((_, i) => {
    let found: { aqi: number; key: string } | undefined;
    for (const key of pollutantQuantityKeys) {
      const aqi = data[`${key}_aqi`]?.[i];
      if (aqi != null && (!found || aqi > found.aqi)) found = { aqi, key };
    }
    return found;
  });
  return { aqi: worst.map((at) => at?.aqi ?? null), pollutant: worst.map((at) => at?.key ?? null) };
}

function expandCalendarToHours({ calData, celestial }: ObservationResponse): ObservationResponse['calData'] {
  const readOffset = createTableOffsetReader(celestial, calData);
  const ts = calData.ts.flatMap((time) => [0, 1, 2].map((later) => time + later * utils.tsHour));
  return { ts, hour: ts.map((time) => utils.toLocalTime(time, readOffset(time)).h) };
}

/** The rows below the hours, from the top. Of those that share a band only the first two are shown. */
function visibleGraphRows(data: ObsData, type: string, view: StationView, top: number): GraphRow[] {
  const table: Record<string, Quantity> = type === 'airq' ? airQualityQuantities : observationQuantities;
  const rows: GraphRow[] = [];
  for (const [key, quantity] of Object.entries(table)) {
    const { useInType = view, useInStationType = type, obsDataProperty = key } = quantity;
    if (key in timeRowQuantities || useInType !== view || useInStationType !== type) continue;
    const isMissing = !(obsDataProperty in data) || (!!quantity.renderAsPollutant && !(`${key}_aqi` in data));
    const height = isMissing ? quantity.minHeight : quantity.height;
    if (!height) continue;
    const band = quantity.combinedGraph ? rows.filter((row) => row.quantity.combinedGraph) : [];
    if (band.length < 2) rows.push({ key, quantity, top: band[0]?.top ?? top, height, isMissing });
    if (!band.length) top += height;
  }
  return rows;
}

function listCompareRows(data: ObsData, modelCount: number, top: number): GraphRow[] {
  const { windTop, stripsTop, stripPx, precipPx } = compareLayout;
  const row = (key: 'temp' | 'wind' | 'precip', offset: number, height: number) => ({
    key,
    quantity: observationQuantities[key],
    top: top + offset,
    height,
    isMissing: !data[key],
  });
  const stripsEnd = stripsTop + stripPx * modelCount + 4;
  const precip = data.precip ? [row('precip', stripsEnd, precipPx)] : [];
  return [row('temp', 0, windTop), row('wind', windTop, stripsEnd - windTop), ...precip];
}

function prepareData({ data, header: { type } }: ObservationResponse): ObsData {
  const derived =
    type === 'airq' ? aqiWithDominantPollutant(data) : type === 'ad' && { precip: metarPrecipClasses(data) };
  const columns = Object.entries({ ...data, ...derived });
  return Object.fromEntries(
    columns.filter(([, column]) => column.some((value) => value !== null)),
  ) as ObsData;
}

export function buildStationViewModel(
  record: ObservationResponse,
  { view = 'basic', oneHourDetail = false, zuluMode = false }: ViewOptions = {},
): StationViewModel {
  const { header, celestial, segments, calData } = record;
  const { id, type } = header;
  const obsData = prepareData(record);
  const daySummaries = Object.values(record.summary);
  const [start, end] = [daySummaries[0]!.timestamp, daySummaries.at(-1)!.end];
  const width = daySummaries.length * dayPx * (oneHourDetail ? 3 : 1);
  const { hour, hourZulu } = timeRowQuantities;
  const dataTop = dayTitlesPx + hour.height! + (zuluMode ? hourZulu.height! : 0);
  const rows =
    view === 'compare'
      ? listCompareRows(obsData, stationModels(header).length, dataTop)
      : visibleGraphRows(obsData, type, view, dataTop);
  return {
    id,
    type,
    header,
    celestial,
    segments,
    view,
    oneHourDetail,
    zuluMode,
    obsData,
    daySummaries,
    start,
    end,
    width,
    dataTop,
    rows,
    avgObsTime: averageObsInterval(obsData),
    calendarData: oneHourDetail ? expandCalendarToHours(record) : calData,
    x: utils.scaleLinear({ domain: [start, end], range: [0, width] }),
    height: Math.max(type === 'airq' ? 155 : 130, ...rows.map(({ top, height }) => top + height)),
  };
}

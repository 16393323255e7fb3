import { format, metrics, store, trans, utils, type StormTrackPoint } from '@kovraCore';
import { writeDay } from '../../time/write-day/index';
import { normalizeLon } from './geoLon';
import { stormCategoryOfSpeed } from './stormScale';

const { t } = trans;

/** The North Pacific begins about here, at the Malay Peninsula. */
const pacificWestLon = 100;

/**
 * Such as "Tropical storm" or "Typhoon category 3": the same storm has another name in each ocean. "Cyclone" is one of
 * unknown force.
 */
export function stormKindText({ lat, lon, type }: StormTrackPoint): string {
  if (type === null) return t.HURR_CYCLONE;
  if (type === 0) return t.HURR_TROPICAL_DEPRESSION;
  if (type === 1) return t.HURR_TROPICAL_STORM;
  const east = normalizeLon(lon);
  let kind = t.HURR_CYCLONE_CAT;
  if (lat > 0 && east < 0) kind = t.HURR_HURRICANE_CAT;
  if (lat > 0 && east >= pacificWestLon) kind = t.HURR_TYPHOON_CAT;
  return `${kind} ${type - 1}`;
}

const getOffsetHours = (ts: number) => (store.get('zuluMode') ? 0 : -new Date(ts).getTimezoneOffset() / 60);
const countDays = (ts: number) => Math.floor((ts + getOffsetHours(ts) * utils.tsHour) / utils.tsDay);

/** Such as "Tomorrow - 18:00" or "Friday 3 - 9 AM". */
export function stormDayLabel(ts: number): string {
  const local = utils.toLocalTime(ts, getOffsetHours(ts));
  const hour = store.get('zuluMode')
    ? format.hourUTC(ts)
    : format.getHoursFunction()(local.h, local.m || undefined);
  const daysAhead = countDays(ts) - countDays(Date.now());
  const day = [t.YESTERDAY, t.TODAY, t.TOMORROW][daysAhead + 1] ?? writeDay(local, true);
  return `${day} - ${hour}`;
}

/** Plain text of two lines, time and figures, and a third one for a category. */
export function stormLabelText({ ts, speed, pressure }: StormTrackPoint): string {
  const figures = [
    speed !== null && metrics.wind.convertValue(speed),
    pressure && metrics.pressure.convertValue(pressure),
  ];
  const lines = [stormDayLabel(ts), figures.filter(Boolean).join(' | ')];
  const category = stormCategoryOfSpeed(speed);
  if (category) lines.push(utils.template(t.HURR_SSHWS_CAT_TOOLTIP, { category }));
  return lines.join('\n');
}

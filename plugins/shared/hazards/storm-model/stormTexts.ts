import { Calendar, format, metrics, store, trans, utils, type StormTrackPoint } from '@kovraCore';
import { normalizeLon } from './geoLon';
import { stormCategoryOfSpeed } from './stormScale';

const { t } = trans;

/** The North Pacific begins about here, at the Malay Peninsula. */
const pacificWestLon = 100;

/** Such as "Tropical storm" or "Typhoon category 3": the same storm has another name in each ocean. */
export function stormKindText({ lat, lon, type }: StormTrackPoint): string {
  if (type === 0) return t.HURR_TROPICAL_DEPRESSION;
  if (type === 1) return t.HURR_TROPICAL_STORM;
  const east = normalizeLon(lon);
  let kind = t.HURR_CYCLONE_CAT;
  if (lat > 0 && east < 0) kind = t.HURR_HURRICANE_CAT;
  if (lat > 0 && east >= pacificWestLon) kind = t.HURR_TYPHOON_CAT;
  return `${kind} ${type - 1}`;
}

/** A date whose UTC fields are those of the user's clock. */
function readClock(ts: number): Date {
  const offsetMinutes = store.get('zuluMode') ? 0 : new Date(ts).getTimezoneOffset();
  return new Date(ts - offsetMinutes * utils.tsMinute);
}

const countDays = (clock: Date) => Math.floor(clock.getTime() / utils.tsDay);

/** Such as "Tomorrow - 18:00" or "Friday 3 - 9 AM". */
export function stormDayLabel(ts: number): string {
  const clock = readClock(ts);
  const hour = store.get('zuluMode') ? format.hourUTC(ts) : format.getHoursFunction()(clock.getUTCHours());
  const daysAhead = countDays(clock) - countDays(readClock(Date.now()));
  const day =
    [t.YESTERDAY, t.TODAY, t.TOMORROW][daysAhead + 1] ??
    `${t[Calendar.weekdays[clock.getUTCDay()]!]} ${clock.getUTCDate()}`;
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

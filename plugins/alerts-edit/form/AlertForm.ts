import { trans, userAlertsEnums, type LatLon } from '@kovraCore';
import type {
  AlertCondition,
  AlertRecord,
  ConditionKind,
  Range,
} from '../../shared/alerts/alert-record/index';
import { rangeScales } from '../conditions/rangeScales';

/** A slot for every kind, so that a condition that is switched off and on again has kept its values. */
export type ConditionSlots = { [Kind in ConditionKind]: { active: boolean; value: AlertCondition<Kind> } };

/** What is stored of an alert, under an id that the account gives it. */
export type AlertContent = Omit<AlertRecord, 'id'>;

/** The editor's working copy of an alert. */
export type AlertForm = Omit<AlertRecord, 'id' | 'conditions'> & {
  id?: string;
  mode: 'new' | 'edit';
  /** What was stored when the editor opened it. */
  original?: AlertContent;
  conditions: ConditionSlots;
  /** Undefined while it is not known. */
  isAtSea?: boolean;
};

const kinds = Object.values(userAlertsEnums.AlertConditionType);

export const toHourSlot = (from: number): Range => ({ from, to: from + 3 });
export const hourSlotStarts = [0, 3, 6, 9, 12, 15, 18, 21];

const endsOf = ({ ticks }: { ticks: readonly number[] }): Range => ({ from: ticks[0]!, to: ticks.at(-1)! });

/** Where a range of each field ends that is open: it is stored without a limit there. */
const openRanges: Partial<Record<string, Range>> = {
  rangeAqi: endsOf(rangeScales.aqi),
  rangeCentimeters: endsOf(rangeScales.freshSnow),
  rangeDays: endsOf(rangeScales.days),
  rangeKelvin: endsOf(rangeScales.temperature),
  rangeMillimeters: endsOf(rangeScales.rainfall),
  rangeSwellMeters: endsOf(rangeScales.swell),
  rangeWindMetersPerSecond: endsOf(rangeScales.wind),
};

/** A stored alert without a time condition knew no limits of the day or the hour. */
const createDefaults = (
  isEditing: boolean,
): { [Kind in ConditionKind]: Omit<AlertCondition<Kind>, 'type'> } => ({
  aqi: { rangeAqi: { from: 101, to: 500 } },
  cloudiness: { cloudCoverage: [] },
  freshSnow: { rangeCentimeters: { from: 20, to: 40 } },
  pollen: { pollens: {} },
  rainfall: { rangeMillimeters: { from: 10, to: 20 }, hours: 12 },
  swell: { rangeSwellMeters: { from: 0.5, to: 2 }, directions: [] },
  temperature: { rangeKelvin: { from: 283.15, to: 308.15 } },
  time: {
    days: Object.values(userAlertsEnums.Weekday),
    minDurationHours: 3,
    hours: (isEditing ? hourSlotStarts : [9, 12, 15, 18]).map(toHourSlot),
    rangeDays: isEditing ? endsOf(rangeScales.days) : { from: 1, to: 4 },
  },
  wind: { rangeWindMetersPerSecond: rangeScales.wind.complete({ from: 5, to: 12 }), directions: [] },
});

/** What is stored, with the defaults for all that it lacks at any depth. */
function complete<Value>(defaults: Value, stored: unknown): Value {
  if (stored == null) return defaults;
  if (Array.isArray(stored)) return stored.filter((item) => item != null) as Value;
  if (typeof stored !== 'object') return stored as Value;
  const fields: Record<string, unknown> = { ...(defaults as object) };
  for (const [name, value] of Object.entries(stored))
    fields[name] = complete(value ? (openRanges[name] ?? fields[name]) : fields[name], value);
  return fields as Value;
}

/** Of each kind the first counts; fields that it lacks get their defaults. */
function conditionsFormFromList(list: readonly AlertCondition[], isEditing: boolean): ConditionSlots {
  const defaults = createDefaults(isEditing);
  const slots = kinds.map((type) => {
    const stored = list.find((condition) => condition?.type === type);
    const value = complete({ type, ...defaults[type] }, stored);
    return [type, { active: type === 'time' || Boolean(stored), value }];
  });
  return Object.fromEntries(slots) as ConditionSlots;
}

/** From a stored alert, which stays untouched, or for a new one from a bare place. */
export function alertFormFromAlert(source: AlertRecord | (LatLon & { locationName?: string })): AlertForm {
  if ('type' in source) {
    const alert = JSON.parse(JSON.stringify(source)) as AlertRecord;
    const isForecast = alert.type === 'forecast';
    // A newer version may know more of them.
    if (!isForecast && alert.type !== 'live') throw new Error('Unknown alert type');
    const list = isForecast && Array.isArray(alert.conditions) ? alert.conditions : [];
    const model = isForecast ? (alert.model ?? null) : null;
    const conditions = conditionsFormFromList(list, true);
    const form: AlertForm = { ...alert, mode: 'edit', conditions, model };
    return { ...form, original: structuredClone(alertFromForm(form)) };
  }
  const { lat, lon, locationName = `${lat.toFixed(3)}, ${lon.toFixed(3)}` } = source;
  const conditions = conditionsFormFromList([], false);
  return {
    mode: 'new',
    type: 'forecast',
    lat,
    lon,
    locationName,
    description: '',
    conditions,
    model: null,
    suspended: false,
  };
}

export const listActiveConditions = ({ conditions }: AlertForm): AlertCondition[] =>
  kinds.flatMap((kind) => (conditions[kind].active ? [conditions[kind].value] : []));

export function isConditionValid(condition: AlertCondition): boolean {
  switch (condition.type) {
    case 'cloudiness':
      return condition.cloudCoverage.length > 0;
    case 'pollen':
      return Object.values(condition.pollens).some(({ enabled }) => enabled);
    case 'swell':
    case 'wind':
      return condition.directions.length > 0;
    case 'time':
      return condition.days.length > 0 && condition.hours.length > 0;
    default:
      return true;
  }
}

/** The time is edited on a later step than the weather: `withTime` false keeps it from barring the way there. */
export function alertValidationErrors(form: AlertForm, withTime = true): string[] {
  const { t } = trans;
  if (form.type === 'live') {
    return Object.values(form.services ?? {}).some(({ enabled }) => enabled)
      ? []
      : [t.ALERT_VALIDATION_LIVE_PICK_SERVICE];
  }
  const active = listActiveConditions(form);
  const weather = active.filter(({ type }) => type !== 'time');
  return [
    ...(weather.length ? [] : [t.ALERT_VALIDATION_FORECAST_PICK_CONDITION]),
    ...((withTime ? active : weather).every(isConditionValid)
      ? []
      : [t.ALERT_VALIDATION_FORECAST_INCOMPLETE]),
  ];
}

/** What is stored of a form: only the fields of its type. */
export function alertFromForm(form: AlertForm): AlertContent {
  const { type, description, favToDeleteId, hasCustomDescription, lat, locationName, lon } = form;
  const { priority, suspended, userInterest } = form;
  const common = {
    description,
    favToDeleteId,
    hasCustomDescription,
    lat,
    locationName,
    lon,
    priority,
    suspended,
    userInterest,
  };
  if (type === 'live') return { ...common, type, services: form.services ?? {} };
  if (type === 'forecast')
    return { ...common, type, conditions: listActiveConditions(form), model: form.model };
  throw new Error('Unknown alert type');
}

/** The list without the item, or with it at its end. */
export const toggleIn = <Item>(list: readonly Item[], item: Item): Item[] =>
  list.includes(item) ? list.filter((other) => other !== item) : [...list, item];

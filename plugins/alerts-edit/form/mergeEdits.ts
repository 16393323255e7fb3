import type { AlertCondition, AlertRecord } from '../../shared/alerts/alert-record/index';
import { alertFormFromAlert, alertFromForm, type AlertContent, type AlertForm } from './AlertForm';

const isSame = (first: unknown, second: unknown) => JSON.stringify(first) === JSON.stringify(second);

/** The fields that the user has changed. A place that has moved has both of its coordinates. */
export function findEdits<Fields extends { lat: number; lon: number }>(
  edited: Fields,
  original: Partial<Fields> = {},
): Partial<Fields> {
  const isMoved = edited.lat !== original.lat || edited.lon !== original.lon;
  const isEdited = (field: keyof Fields) =>
    field === 'lat' || field === 'lon' ? isMoved : !isSame(edited[field], original[field]);
  const fields = Object.keys(edited) as (keyof Fields)[];
  return Object.fromEntries(
    fields.filter(isEdited).map((field) => [field, edited[field]]),
  ) as Partial<Fields>;
}

/**
 * The conditions as they are to be stored: the editor shows an open range with the ends of its scale, and an alert
 * without a time with all days.
 */
export function keepOpenRanges(edited: AlertCondition[], stored: AlertRecord): AlertCondition[] {
  const { conditions: shown } = alertFromForm(alertFormFromAlert(stored));
  const keepOpen = (condition: AlertCondition) => {
    const isUnchanged = shown?.some((known) => isSame(known, condition));
    return (isUnchanged && stored.conditions?.find((known) => known?.type === condition.type)) || condition;
  };
  return edited.map(keepOpen);
}

/** The edited alert with all that another device has changed since the editor opened it, and the user has not. */
export function mergeEdits(edited: AlertContent, original: AlertContent, stored: AlertRecord): AlertContent {
  const current = alertFromForm(alertFormFromAlert(stored));
  const edits = findEdits(edited, original);
  const { type, conditions, model, services } = edited;
  const watched = { type, conditions, model, services };
  // A forecast alert and a live one have nothing to watch in common.
  if (type !== current.type && Object.keys(watched).some((field) => field in edits))
    Object.assign(edits, watched);
  // A text that the user has not written gives way to one that somebody has, on another device.
  if (!edited.hasCustomDescription) delete edits.description;
  if ('description' in edits) edits.hasCustomDescription = true;
  else if (Boolean(edited.hasCustomDescription) === Boolean(original.hasCustomDescription))
    delete edits.hasCustomDescription;
  const merged = { ...current, ...edits };
  // The text that the editor has written itself tells of the conditions that it knew.
  const isOutdated = !isSame([merged.conditions, merged.services], [conditions, services]);
  if (!merged.hasCustomDescription) merged.description = (isOutdated ? current : edited).description;
  if (!('conditions' in edits)) return { ...merged, conditions: stored.conditions };
  return { ...merged, conditions: merged.conditions && keepOpenRanges(merged.conditions, stored) };
}

/** The form of an alert as its user has left it, with all that another device has changed since, and the user has not. */
export function renewForm(left: AlertForm, { id = '', original }: AlertForm): AlertForm {
  if (!left.original || !original || isSame(left.original, original)) return left;
  const merged = mergeEdits(alertFromForm(left), left.original, { ...original, id });
  return { ...alertFormFromAlert({ ...merged, id }), original };
}

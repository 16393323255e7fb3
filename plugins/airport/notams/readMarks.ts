import { errors, idbInstances, utils } from '@kovraCore';
import { writable } from 'svelte/store';
import * as v from 'valibot';
import { idText } from '../../shared/state/answer-shapes/index';
import { notamEndTime } from './notamTexts';

const text = v.fallback(v.string(), '');

export const notamShape = v.pipe(
  v.object({
    id: idText,
    raw: text,
    body: text,
    fromTo: text,
    /** 1 before it begins, -1 after its end. */
    validity: v.fallback(v.number(), 0),
    validityStr: text,
  }),
  v.check(({ raw, body }) => Boolean(raw || body)),
);

export type NotamRecord = v.InferOutput<typeof notamShape>;

/** Counts the times that the account's marks have replaced those of the device. */
export const marksChanged = writable(0);

export const hasReadMark = ({ id }: NotamRecord): Promise<boolean> => idbInstances.markedNotamsIdb.hasKey(id);

/** Rejects when the account refuses it; nothing has changed then. */
export function setReadMark({ id, fromTo }: NotamRecord, isRead: boolean): Promise<void> {
  if (!isRead) return idbInstances.markedNotamsIdb.remove(id);
  const end = notamEndTime(fromTo);
  if (end === undefined) errors.logError('notams', `Cannot parse NOTAM date ${id} ${fromTo}`);
  return idbInstances.markedNotamsIdb.put(id, { id, expire: end ?? Date.now() + 30 * utils.tsDay });
}

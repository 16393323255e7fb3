import { utils, type http } from '@kovraCore';
import * as v from 'valibot';

export interface Timed {
  /** When it was observed or reported, in ms. */
  ts?: number;
}

/**
 * A list in which a broken item costs only itself, and `isWhole` tells whether there was any: of one that is not whole,
 * nobody may say what it does not hold. An item whose key was there before is left out.
 */
export const checkedListOf = <Item extends v.GenericSchema>(
  item: Item,
  getKey?: (item: v.InferOutput<Item>) => unknown,
) =>
  v.pipe(
    v.array(v.unknown()),
    v.transform((values) => {
      const items = new Map<unknown, v.InferOutput<Item>>();
      let isWhole = true;
      for (const [index, value] of values.entries()) {
        const { success, output } = v.safeParse(item, value);
        isWhole &&= success;
        const key = success && getKey ? getKey(output) : index;
        if (success && !items.has(key)) items.set(key, output);
      }
      return { items: [...items.values()], isWhole };
    }),
  );

/** The same where nobody is misled by what is missing. */
export const listOf = <Item extends v.GenericSchema>(
  item: Item,
  getKey?: (item: v.InferOutput<Item>) => unknown,
) =>
  v.pipe(
    checkedListOf(item, getKey),
    v.transform(({ items }) => items),
  );

/** The same where an empty list means "there is none": one of which nothing can be read does not pass for it. */
export const readableListOf = <Item extends v.GenericSchema>(item: Item) =>
  v.pipe(
    checkedListOf(item),
    v.check(({ items, isWhole }) => isWhole || items.length > 0),
    v.transform(({ items }) => items),
  );

/** A field that one can do without: undefined where it is missing or does not fit. */
export const lenient = <Field extends v.GenericSchema>(field: Field) =>
  v.optional(v.fallback(v.optional(field), undefined));

/** An id, which some servers and older clients write as a number. */
export const idText = v.pipe(v.union([v.string(), v.number()]), v.transform(String));

/**
 * An observation or report with its time: its record says only how many minutes old it was when the server gave the
 * answer.
 */
export const withTime = <Item extends object>(item: Item, { receivedAt }: http.HttpAnswer): Item & Timed => {
  const { diff } = item as { diff?: unknown };
  return { ...item, ts: utils.isValidNumber(diff) ? receivedAt - diff * utils.tsMinute : undefined };
};

/** An absolute http or https address. */
export const webAddress = v.pipe(
  v.string(),
  v.transform((text) => utils.toWebAddress(text) ?? ''),
  v.nonEmpty(),
);

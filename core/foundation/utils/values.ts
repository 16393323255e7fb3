export function emptyFun(): void {}

export function isValidNumber(value: unknown): value is number {
  return typeof value === 'number' && !Number.isNaN(value);
}

export const isTextOrNothing = (value: unknown): value is string | null | undefined =>
  value == null || typeof value === 'string';

export function isFunction(value: unknown): value is (...args: never[]) => unknown {
  return typeof value === 'function';
}

export function isEmptyObject(value: object): boolean {
  return Object.keys(value).length === 0;
}

export function each<Values extends object>(
  values: Values,
  fn: (value: Values[keyof Values], key: keyof Values & string) => void,
): void {
  for (const key in values) fn(values[key], key);
}

/** The elements of the first list that all others have, without repeats. */
export function intersect<Item>(lists: readonly (readonly Item[])[]): Item[] {
  const [first = [], ...others] = lists;
  return [...new Set(first)].filter((item) => others.every((list) => list.includes(item)));
}

/** A deep copy; with `keys` only those fields of an object are copied and the others stay shared. */
export function clone<Value>(value: Value, keys?: readonly string[]): Value {
  if (typeof value !== 'object' || value === null) return value;
  if (value instanceof Date) return new Date(value.getTime()) as Value;
  if (Array.isArray(value)) return value.map((item: unknown) => clone(item)) as Value;
  const copy = { ...value } as Record<string, unknown>;
  for (const key of keys ?? Object.keys(copy)) if (key in copy) copy[key] = clone(copy[key]);
  return copy as Value;
}

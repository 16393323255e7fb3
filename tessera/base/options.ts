/** Copies every enumerable field, inherited ones included; later sources win. */
export function extendObject<T extends object>(target: T, ...sources: (object | null | undefined)[]): T {
  const record = target as Record<string, unknown>;
  for (const source of sources) {
    for (const key in source) record[key] = (source as Record<string, unknown>)[key];
  }
  return target;
}

/** Lays options over an object's own record; one that it shares with others is inherited, not changed. */
export function setOptions(object: { options?: object }, options?: object | null): object {
  if (!Object.hasOwn(object, 'options')) {
    object.options = object.options ? Object.create(object.options) : {};
  }
  return Object.assign(object.options as object, options);
}

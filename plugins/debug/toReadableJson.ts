/** JSON in which a text of several lines, such as a stack, reads line by line. */
export const toReadableJson = (value: unknown): string =>
  (JSON.stringify(value, null, 2) ?? '').replace(/\\./g, (escape) => (escape === '\\n' ? '\n\t\t' : escape));

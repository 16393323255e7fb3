const parts = /\d+/g;

/** Whether white text is hard to read on an `rgb()` colour. */
export function isBright(color: string): boolean {
  const [red = 0, green = 0, blue = 0] = (color.match(parts) ?? []).map(
    (part) => (Number(part) / 255) ** 2.2,
  );
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue > 0.36;
}

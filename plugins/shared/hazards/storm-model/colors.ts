/** Red, green, blue and alpha, each from 0 to 1. */
type Channels = [number, number, number, number];
type Color = string | readonly number[];

export function byteHex(value: number): string {
  const byte = Math.round(Math.min(Math.max(value, 0), 1) * 255);
  return byte.toString(16).padStart(2, '0');
}

function readText(color: string): number[] {
  const text = color.trim().toLowerCase();
  const hex = /^#?((?:[\da-f]{2}){3,4})$/.exec(text)?.[1];
  if (hex) return hex.match(/../g)!.map((pair) => parseInt(pair, 16) / 255);
  const [, name, list] = /^(rgba?)\((.*)\)$/.exec(text) ?? [];
  const values = list?.split(',').map(Number);
  if (!values || values.length !== name?.length) throw new Error(`Invalid color to parse: "${color}".`);
  return values.map((value, index) => (index < 3 ? value / 255 : value));
}

const toBytes = (channels: number[]) => channels.map((value) => value * 255);

const writers = {
  cssRGBA256: ([r, g, b, alpha]: Channels) => `rgba(${toBytes([r, g, b]).join(', ')}, ${alpha})`,
  cssRGB256: (channels: Channels) => `rgb(${toBytes(channels.slice(0, 3)).join(', ')})`,
  cssHexRGBA: (channels: Channels) => `#${channels.map(byteHex).join('')}`,
  cssHexRGB: (channels: Channels) => `#${channels.slice(0, 3).map(byteHex).join('')}`,
  RGBA256: (channels: Channels) => toBytes(channels),
  RGB256: (channels: Channels) => toBytes(channels.slice(0, 3)),
  vec4: (channels: Channels) => channels,
  vec3: ([r, g, b]: Channels): [number, number, number] => [r, g, b],
};

/**
 * Reads `#rrggbb`, `#rrggbbaa`, `rgb()`, `rgba()` or a list, in which numbers above 1 are bytes. A format tells the
 * darkest bytes from fractions: it has a letter for each number, F for a fraction, and repeats when it is too short.
 */
export function parseColor<Form extends keyof typeof writers>(
  color: Color,
  convertTo: Form,
  format = 'auto',
): ReturnType<(typeof writers)[Form]> {
  if (!(convertTo in writers)) throw new Error(`Invalid 'convertTo' value. Got '${convertTo}'`);
  const isByte = (value: number, index: number) =>
    format === 'auto' ? value > 1 : format[index % format.length] !== 'F';
  const [r = 0, g = 0, b = 0, alpha = 1] =
    typeof color === 'string'
      ? readText(color)
      : color.map((value, index) => (isByte(value, index) ? value / 255 : value));
  return writers[convertTo]([r, g, b, alpha]) as ReturnType<(typeof writers)[Form]>;
}

export const hexToRgbaText = (hex: string, alpha = 1): string =>
  `rgba(${parseColor(hex, 'RGB256').map(Math.round).join()},${alpha})`;

/** A colour of three bytes and perhaps an alpha from 0 to 1, as #rrggbb or #rrggbbaa. */
export const rgbaToHex = (color: readonly number[]): string =>
  `#${color.map((value, index) => byteHex(index < 3 ? value / 255 : value)).join('')}`;

export const hexToVec4 = (hex: string, alpha: number): Channels => [...parseColor(hex, 'vec3'), alpha];

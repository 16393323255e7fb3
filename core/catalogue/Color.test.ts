/*
 * Checks the colour arithmetic: reading colour texts, sampling stops into a table and finding a
 * value's entry. Nothing here calls `init()`, so the scales keep their default gradients. Expected
 * channels may differ by one from the written ones, because mixing multiplies by 256 and the table
 * then rounds.
 */
import { expect, test } from 'vitest';
import { Color, getGradientJsonImportable, PrecomputedGradient } from './Color';
import { colors } from './colors';

const black = [0, 0, 0, 255] as [number, number, number, number];

test('every scale has a colour for each value, with the stops as they are written', () => {
  for (const color of Object.values(colors)) {
    expect(color.getColor().precomputedColors).toHaveLength(color.steps * 4);
    expect(color.min).toBeLessThan(color.max);
    const values = color.defaultColorGradient.map(([value]) => value);
    // Sampling walks forward through the stops and never back, so they must ascend; equal values
    // are allowed.
    expect(values).toEqual(values.toSorted((a, b) => a - b));
  }
  expect(colors.temp.color(293.99)).toBe('rgb(244,184,4)');
  expect(colors.fallback.color(7)).toBe('rgb(111,111,111)');
});

// 200 / 255 * 256 is 200.8 and becomes 201, while 111 gives 111.4 and stays. An alpha of 0.5 is
// read as 128 and sampled as 129.
test.each([
  ['rgb(200, 200, 200)', [201, 201, 201, 255]],
  ['rgb(111,111,111)', [111, 111, 111, 255]],
  ['rgba(255,255,255,0.5)', [255, 255, 255, 129]],
])('reads %s', (text, expected) => {
  // With `opaque` left at its default, every alpha would be 255.
  const color = new Color({
    ident: 'test',
    steps: 4,
    opaque: false,
    default: [
      [0, text],
      [1, text],
    ],
  });
  expect(color.RGBA(0.5)).toEqual(expected);
});

test('refuses a colour that is none', () => {
  // Colours are parsed on first use, so it is `getColor()` that throws and not the constructor.
  expect(() => new Color({ ident: 'test', default: [[0, '#fff']] }).getColor()).toThrow(
    'Invalid color format: #fff',
  );
});

test('finds the colour of any value', () => {
  expect(colors.radar.RGBA(150)[3]).toBe(0);
  expect(colors.radar.RGBA(40)[3]).toBe(255);
  expect(colors.temp.RGBA(NaN)).toEqual([128, 128, 128, 255]);
  expect(colors.temp.RGBA(undefined)).toEqual([128, 128, 128, 255]);
  expect(colors.temp.RGBA(-1e9)).toEqual(colors.temp.RGBA(colors.temp.min));
  expect(colors.temp.RGBA(1e9)).toEqual(colors.temp.RGBA(colors.temp.max));
  // 111 + 70 is 181; darkening by 200 stops at 0.
  expect(colors.fallback.colorDark(0, -70)).toBe('rgb(181,181,181)');
  expect(colors.fallback.colorDark(0, 200)).toBe('rgb(0,0,0)');
});

test('mixes strong colours without a grey between them', () => {
  const gradient = new PrecomputedGradient(
    [
      [0, [255, 0, 0, 255]],
      [1, [0, 0, 255, 255]],
    ],
    3,
    0,
    1,
  );
  const [red, green, blue] = gradient.RGBA(0.5);
  // The middle is about (198, 0, 198). Without the gain in strength it would be about (128, 0,
  // 128), a spread that fails here.
  expect(Math.max(red, green, blue) - Math.min(red, green, blue)).toBeGreaterThan(150);
});

test('takes stops of equal value, a single stop and premultiplied alpha', () => {
  const step = new PrecomputedGradient(
    [
      [0, black],
      [1, black],
      [1, [255, 255, 255, 255]],
      [2, [255, 255, 255, 255]],
    ],
    5,
    0,
    2,
  );
  // The entries stand for 0, 0.5, 1, 1.5 and 2. At 1 the lower of the two equal stops still
  // counts, so white starts at 1.5.
  expect([...step.precomputedColors].filter((_, index) => index % 4 === 0)).toEqual([0, 0, 0, 255, 255]);
  // The last two arguments keep the alpha and multiply it into the colours: white at alpha 128
  // gives 129 in all four channels.
  const single = new PrecomputedGradient([[0, [255, 255, 255, 128]]], 2, 0, 1, false, true);
  expect([...single.precomputedColors]).toEqual([129, 129, 129, 129, 129, 129, 129, 129]);
});

test('writes a gradient with one stop in each line', () => {
  expect(
    getGradientJsonImportable([
      [0, black],
      [1, black],
    ]),
  ).toBe('[[0,[0,0,0,255]],\n[1,[0,0,0,255]]]');
});

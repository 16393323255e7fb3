/*
 * Checks the preprocessing of data tiles into colours by running the real shader programs in a
 * browser, once on WebGL and once on WebGL 2. Most tests build a data tile from a function of
 * column and row, let a preprocessor paint it into a 256 pixel target, and compare single pixels
 * read back with colours taken from the catalogue. The placement of a display tile in its data
 * tile and the layout of the gradient texture are tested directly.
 */
import { beforeAll, describe, expect, test } from 'vitest';
import { Color } from '../../catalogue/Color';
import { colors } from '../../catalogue/colors';
import type { LayerIdent } from '../../catalogue/layers';
import { layers } from '../../catalogue/layers';
import { contextKind } from '../gl/contextKind';
import type { FullRenderingParams } from '../control/FullRenderingParams';
import { GlTexture, type Gl } from '../gl/glUtils';
import { createGradientObject, type DataTileHeader } from './TileLayerUtils';
import { getDataUniforms, TileLayerPreprocessor } from './TilePreprocessor';

type Texel = [red: number, green: number, blue: number, alpha: number];

/**
 * Red and blue decode to byte / 255, green to the byte itself.
 */
const header: DataTileHeader = {
  decoderRmin: 0,
  decoderRstep: 1 / 255,
  decoderGmin: 0,
  decoderGstep: 1,
  decoderBmin: 0,
  decoderBstep: 1 / 255,
};

test('a display tile finds its part of the data tile', () => {
  // Four display tiles of zoom 6 lie along each side of a data tile of zoom 4. Both 13 and 5 leave
  // 1 when divided by 4, so scale and offset are all a quarter of the 256 cells.
  const quarter = (0.25 * 256) / 257;
  expect(getDataUniforms({ x: 13, y: 5, z: 6 }, 4)).toEqual({
    dataTileScaleOffset: [quarter, quarter, quarter, quarter],
    sizeS: 64,
    srcPixelSize: 0.998 / 257,
  });
  // At equal zooms the display tile covers the whole data tile and nothing is shifted.
  expect(getDataUniforms({ x: 3, y: 1, z: 4 }, 4)).toMatchObject({
    dataTileScaleOffset: [256 / 257, 256 / 257, 0, 0],
    sizeS: 256,
  });
});

describe.each(['webgl', 'webgl2'] as const)('the colours of a tile on %s', (kind) => {
  let gl: Gl;

  beforeAll(() => {
    // getFragmentSource picks the shader sources by this shared setting, so it must match the
    // context before a preprocessor is built.
    contextKind.isWebGl2 = kind === 'webgl2';
    contextKind.context = kind === 'webgl2' ? 'WGL2' : 'WGL1';
    gl = document.createElement('canvas').getContext(kind) as Gl;
  });

  /** Runs the pass over a grid of given texels and reads pixels of the display tile. */
  function paint(
    layer: LayerIdent,
    getTexel: (column: number, row: number) => Texel,
    {
      params = {},
      coords = { x: 0, y: 0, z: 3 },
      tileHeader = header,
      at = [[128, 128]],
    }: {
      params?: Partial<FullRenderingParams>;
      coords?: { x: number; y: number; z: number };
      tileHeader?: DataTileHeader;
      at?: number[][];
    } = {},
  ): number[][] {
    const bytes = new Uint8Array(257 * 257 * 4);
    for (let i = 0; i < 257 * 257; i++) bytes.set(getTexel(i % 257, Math.floor(i / 257)), i * 4);
    const data = new GlTexture(gl);
    data.updateContent(gl, [bytes, { x: 257, y: 257 }]);
    const target = new GlTexture(gl);
    target.create(gl, 256, 256);
    const preprocessor = new TileLayerPreprocessor(gl, {
      layer,
      dataQuality: 'extreme',
      ...layers[layer].renderParams,
      ...params,
    } as FullRenderingParams);
    preprocessor.preRenderToTexture(coords, data.texture, tileHeader, target);
    // The target belongs to this function and outlives the preprocessor, which deletes only its
    // own framebuffer and gradient.
    preprocessor.destroy();

    const framebuffer = gl.createFramebuffer();
    gl.bindFramebuffer(gl.FRAMEBUFFER, framebuffer);
    gl.framebufferTexture2D(gl.FRAMEBUFFER, gl.COLOR_ATTACHMENT0, gl.TEXTURE_2D, target.texture, 0);
    const pixels = at.map(([x, y]) => {
      const pixel = new Uint8Array(4);
      // Row 0 is the first row of the texture, which holds the northern edge of the tile.
      gl.readPixels(x!, y!, 1, 1, gl.RGBA, gl.UNSIGNED_BYTE, pixel);
      return [...pixel];
    });
    gl.deleteFramebuffer(framebuffer);
    // Errors are kept until they are asked for, so this also catches those of the pass itself.
    expect(gl.getError()).toBe(gl.NO_ERROR);
    return pixels;
  }

  // This range gives a scale of 1 and an offset of 0, so with the plain header a red byte should
  // come out as it went in.
  const raw = { passthroughRange: [0, 1] as [number, number] };

  test.each([
    ['bilinear', 'PASSTHROUGH'],
    ['bicubic', 'BICUBIC'],
  ] as const)('a %s tile shows its own part of the data, north up', (_, define) => {
    const params = { ...raw, shaderDefines: ['PASSTHROUGH' as const, define] };
    // Column 256 would wrap to 0 in a byte, so the last column repeats 255.
    const ramp = (column: number, row: number): Texel => [column < 256 ? column : 255, row, 0, 255];
    // Data zoom 4 at map zoom 6: a quarter of the data tile, four pixels a cell.
    const coords = { x: 13, y: 5, z: 6 };
    const at = [
      [0, 0],
      [100, 0],
      [255, 0],
    ];
    const reds = paint('flightDangers', ramp, { params, coords, at }).map(([red]) => red!);
    // The tile starts at column 64 and each pixel advances a quarter of a column: pixel 100 gives
    // 64 + 25 = 89, pixel 255 gives 64 + 63.75 = 127.75.
    [64, 89, 127.8].forEach((expected, i) => expect(Math.abs(reds[i]! - expected)).toBeLessThanOrEqual(1));
    const rows = paint('flightDangers', (column, row) => ramp(row, column), {
      params,
      coords,
      at: [
        [0, 0],
        [0, 255],
      ],
    });
    // With the ramp turned to run along the rows, 64 must be at the first row; were the tile
    // upside down, the two numbers would swap.
    expect(rows.map(([red]) => red!)).toEqual([64, 128]);
  });

  test('values take the colours of their scale', () => {
    const { temp } = colors;
    const value = 290;
    // Byte 180 decodes to 200 + 180 × 0.5 = 290, the value looked up in the scale.
    const tileHeader = { ...header, decoderRmin: 200, decoderRstep: 0.5 };
    const [color] = paint('temp', () => [180, 0, 0, 255], { tileHeader });
    const expected = temp.RGBA(value);
    for (let i = 0; i < 3; i++) expect(Math.abs(color![i]! - expected[i]!)).toBeLessThanOrEqual(3);
    expect(color![3]).toBe(255);
  });

  test('both parts of a vector count', () => {
    const tileHeader = { ...header, decoderRmin: -20, decoderRstep: 1, decoderGmin: -20, decoderGstep: 1 };
    // The bytes decode to 12 and 16, a vector of length 20.
    const [color] = paint('wind', () => [32, 36, 0, 255], { tileHeader });
    const expected = colors.wind.RGBA(20);
    for (let i = 0; i < 3; i++) expect(Math.abs(color![i]! - expected[i]!)).toBeLessThanOrEqual(3);
  });

  test('points without data are grey, by alpha or by the blue channel', () => {
    const grey = [128, 128, 128, 255];
    expect(paint('fog', () => [100, 0, 0, 0])).toEqual([grey]);
    expect(paint('fog', () => [100, 0, 0, 255])).not.toEqual([grey]);
    expect(paint('sst', () => [100, 0, 255, 255])).toEqual([grey]);
    // The same blue byte marks a gap here too, but this layer has a darker grey of its own.
    expect(paint('cloudtop', () => [100, 0, 255, 255])).toEqual([[111, 111, 111, 255]]);
  });

  test('the mark of rain rises where the rain begins', () => {
    // A step of 0 makes every texel decode to the same logarithm, whatever its byte. The added
    // 0.001 is the counterpart of the fallback for u_log_offset in setUniforms.
    const logarithm = (amount: number) => ({
      ...header,
      decoderRmin: Math.log2(amount + 0.001),
      decoderRstep: 0,
    });
    const mask = (amount: number) =>
      paint('rain', () => [0, 0, 0, 255], { tileHeader: logarithm(amount) })[0]![3];
    // Alpha in quarters: 0 is clear, 2 about half, and 255 / 64 rounds to 4, which is opaque.
    expect([0.05, 0.1, 0.2].map((amount) => Math.round(mask(amount)! / 64))).toEqual([0, 2, 4]);
  });

  test('kinds of precipitation take their own colours once enough falls', () => {
    const classColor = (code: number) => [...colors.ptype.RGBA(code).slice(0, 3), 255];
    const kindOf = (amount: number, code: number) =>
      paint('ptype', () => [0, code, 0, 255], {
        tileHeader: { ...header, decoderRmin: Math.log2(amount + 0.001), decoderRstep: 0 },
      })[0];
    // Too little falls here, so the pixel takes the colour of code 0 although the data says 5.
    expect(kindOf(0.05, 5)).toEqual(classColor(0));
    expect(kindOf(1, 5)).toEqual(classColor(5));
    expect(kindOf(1, 8)).toEqual(classColor(8));
  });

  test('a scale of 300 steps fills a texture of 512', () => {
    const scale = new Color({
      ident: 'test',
      steps: 300,
      default: [
        [0, 'rgb(0,0,0)'],
        [299, 'rgb(250,0,0)'],
      ],
    });
    const { texture, mul, add } = createGradientObject(gl, scale)!;
    // The offset comes out as -0 because the minimum is 0, and toEqual tells -0 from 0.
    expect([mul, Math.abs(add)]).toEqual([300 / (299 * 512), 0]);
    const framebuffer = gl.createFramebuffer();
    gl.bindFramebuffer(gl.FRAMEBUFFER, framebuffer);
    gl.framebufferTexture2D(gl.FRAMEBUFFER, gl.COLOR_ATTACHMENT0, gl.TEXTURE_2D, texture, 0);
    const texels = new Uint8Array(512 * 4);
    gl.readPixels(0, 0, 512, 1, gl.RGBA, gl.UNSIGNED_BYTE, texels);
    gl.bindFramebuffer(gl.FRAMEBUFFER, null);
    const reds = texels.filter((_, i) => i % 4 === 0);
    expect(reds[298]).toBeGreaterThan(reds[290]!);
    // The filler repeats texel 298 from 299 to 511, so everything from 298 on is one colour.
    expect(new Set(reds.subarray(298)).size).toBe(1);
  });
});

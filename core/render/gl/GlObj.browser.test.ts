/*
 * Exercises `GlObj` on real WebGL contexts in a browser: building programs, deleting on release,
 * loading pictures, reporting a lost context and rounding sizes up to powers of two. A shared
 * helper gives a test its own object, canvas and context. The shader sources compile only with the
 * define `INDEX`, and the program test breaks them in turn to see which error comes back.
 */
import { expect, test, vi } from 'vitest';
import { emitter } from '../control/renderUtils';
import { GlObj } from './GlObj';

const vertex = 'attribute vec2 aPos; void main() { gl_Position = vec4(aPos, 0.0, 1.0); }';
const fragment = `precision mediump float;
  uniform vec4 uColors[2]; uniform sampler2D sPicture;
  void main() { gl_FragColor = uColors[INDEX] * texture2D(sPicture, vec2(0.5)); }`;

const createObj = (...args: ConstructorParameters<typeof GlObj>) => {
  const obj = new GlObj(...args);
  const canvas = document.createElement('canvas');
  return { obj, canvas, gl: obj.create(canvas, {}, 'test')! };
};

test('programs take defines and tell where their attributes and uniforms are', () => {
  const { obj, gl, canvas } = createObj();
  expect(obj.create(canvas, {}, 'again')).toBeUndefined();
  expect(obj.get()).toBe(gl);
  // `INDEX 1` becomes a `#define` that picks the second of the two colours, which keeps the whole
  // array in use and thus among the active uniforms.
  const program = obj.createProgramObj(vertex, fragment, ['INDEX 1'], 'quad')!;
  expect(program.aPos).toBe(0);
  expect(program.uColors).toBeInstanceOf(WebGLUniformLocation);
  expect(program.sPicture).toBeInstanceOf(WebGLUniformLocation);

  const build =
    (...args: Parameters<GlObj['createProgramObj']>) =>
    () =>
      obj.createProgramObj(...args);
  // Without `INDEX` the vertex shader still compiles, so the failure must come from the fragment
  // stage.
  expect(build(vertex, fragment, [], 'quad')).toThrow(
    expect.objectContaining({ isVertexShader: false, full: expect.stringMatching(/name: quad; \(FS\)/) }),
  );
  expect(build(vertex.replaceAll('aPos', 'pos'), fragment, ['INDEX 1'])).toThrow(
    'Invalid attribute name "pos"',
  );
  expect(build(vertex, fragment.replaceAll('uColors', 'colors'), ['INDEX 1'])).toThrow(
    'Invalid uniform name "colors"',
  );
});

test('release deletes what it kept and leaves room for another context', () => {
  const { obj, gl } = createObj(true);
  // Four bytes for each of 2 × 2 pixels make the 16 bytes.
  const texture = obj.createTexture2D(gl.NEAREST, gl.NEAREST, gl.REPEAT, new Uint8Array(16), 2, 2)!;
  const buffer = obj.createBuffer(new Uint8Array(4))!;
  expect([gl.isTexture(texture), gl.isBuffer(buffer), obj.checkGlError()]).toEqual([true, true, false]);
  obj.release();
  expect([gl.isTexture(texture), gl.isBuffer(buffer)]).toEqual([false, false]);
  expect(obj.create(document.createElement('canvas'), {}, 'next')).toBeInstanceOf(WebGLRenderingContext);
});

test('a picture that can not be had rejects', async () => {
  const { obj, gl } = createObj();
  const load = (url: string) => obj.textureFromUrlPromise('key', url, gl.LINEAR, gl.LINEAR, gl.REPEAT);
  // The broken base64 makes the image fire its error event, which has to end up as a rejection.
  await expect(load('data:image/png;base64,rubbish')).rejects.toThrow('could not be loaded');
  const canvas = document.createElement('canvas');
  const [key, texture] = await load(canvas.toDataURL());
  // A canvas without a size of its own is 300 by 150, so these numbers show that the picture
  // replaced the 1 × 1 placeholder.
  expect([key, texture?._width, texture?._height]).toEqual(['key', 300, 150]);
});

test('a context of its own is watched beside that of the map', async () => {
  const lost = vi.fn();
  emitter.on('contextLost', lost);
  const { gl: mapLike } = createObj();
  createObj();
  // The loss is announced by a later event, hence the polling; the second context must add no
  // call.
  mapLike.getExtension('WEBGL_lose_context')!.loseContext();
  await vi.waitFor(() => expect(lost).toHaveBeenCalledExactlyOnceWith('GlObj_test'));
  emitter.off('contextLost', lost);
});

test.each([
  [1, 2],
  [2, 2],
  [3, 4],
  [256, 256],
  [257, 512],
])('the power of two that holds %d is %d', (size, power) => {
  expect(GlObj.getNextPowerOf2Size(size)).toBe(power);
});

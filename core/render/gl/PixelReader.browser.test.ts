/*
 * Runs the reader against real contexts of both generations, so that both the direct and the
 * buffered way of reading can be taken. The textures carry their own coordinates, which lets a
 * mixed-up offset or texture show in the bytes. The second test checks that each promise settles
 * when pixels can no longer come.
 */
import { describe, expect, test } from 'vitest';
import type { Gl } from './Gl';
import { PixelReader } from './PixelReader';

/** A texture whose texels say where they are. */
function createTexture(gl: Gl, blue: number, size = 64): WebGLTexture {
  const texture = gl.createTexture()!;
  const bytes = new Uint8Array(size * size * 4);
  // Red is the column, green the row and blue tells the textures apart. Size 64 keeps the
  // coordinates within a byte.
  for (let i = 0; i < size * size; i++) bytes.set([i % size, Math.floor(i / size), blue, 255], i * 4);
  gl.bindTexture(gl.TEXTURE_2D, texture);
  gl.texImage2D(gl.TEXTURE_2D, 0, gl.RGBA, size, size, 0, gl.RGBA, gl.UNSIGNED_BYTE, bytes);
  return texture;
}

describe.each(['webgl', 'webgl2'] as const)('on %s', (kind) => {
  const createContext = () => document.createElement('canvas').getContext(kind) as Gl;

  test('each of many requests gets its own texels, in order', async () => {
    const gl = createContext();
    const reader = new PixelReader(gl);
    const textures = [createTexture(gl, 10), createTexture(gl, 20)];
    const done: number[] = [];
    // 70 requests are more than one batch holds either way: 64 and 6 when buffered, or 18 ticks of
    // up to four.
    const reads = Array.from({ length: 70 }, async (_, i) => {
      // Neighbouring requests alternate between the textures, and `i % 60` keeps the two columns
      // inside the 64.
      const bytes = await reader.readPixels(textures[i % 2]!, i % 60, 5, 2, 2);
      done.push(i);
      return [...bytes!];
    });
    (await Promise.all(reads)).forEach((bytes, i) => {
      const [x, blue] = [i % 60, i % 2 ? 20 : 10];
      // Request 61 starts at column 1 of the second texture, so its first texel is 1, 5, 20, 255.
      const expected = [x, 5, blue, 255, x + 1, 5, blue, 255, x, 6, blue, 255, x + 1, 6, blue, 255];
      expect(bytes).toEqual(expected);
    });
    expect(done).toEqual([...done].sort((a, b) => a - b));
    expect(gl.getError()).toBe(gl.NO_ERROR);
    reader.dispose();
  });

  test('nobody waits for ever: not after an abort, the end of the reader or the loss of the context', async () => {
    const gl = createContext();
    const texture = createTexture(gl, 0);
    const aborted = new AbortController();
    const first = new PixelReader(gl);
    const answers = [
      first.readPixels(texture, 0, 0, 1, 1, aborted.signal),
      first.readPixels(texture, 0, 0, 1, 1),
    ];
    // The timer has not fired yet, so the first request is dropped from the queue while its
    // neighbour is still read.
    aborted.abort();
    expect((await Promise.all(answers)).map((bytes) => bytes && [...bytes])).toEqual([null, [0, 0, 0, 255]]);

    const unanswered = first.readPixels(texture, 0, 0, 1, 1);
    first.dispose();
    expect(await unanswered).toBeNull();
    // The error is thrown at once, not as a rejected promise, hence the wrapping function.
    expect(() => first.readPixels(texture, 0, 0, 1, 1)).toThrow('disposed');

    const second = new PixelReader(gl);
    const started = second.readPixels(texture, 0, 0, 1, 1);
    // By now the GPU has the request.
    await new Promise((resolve) => setTimeout(resolve));
    const queued = second.readPixels(texture, 0, 0, 1, 1);
    gl.getExtension('WEBGL_lose_context')!.loseContext();
    // `started` may hold pixels or null, depending on how far the GPU came, so it only has to
    // settle.
    await Promise.all([started, queued]);
    expect(await queued).toBeNull();
    expect(await second.readPixels(texture, 0, 0, 1, 1)).toBeNull();
  });
});

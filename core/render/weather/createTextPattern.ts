import type { Gl } from '../gl/Gl';
import { GlTexture } from '../gl/GlTexture';

const rowHeight = 32;
const margin = 16;
const longestText = 240;
const largestFont = 16;

const toPowerOfTwo = (size: number) => 2 ** Math.ceil(Math.log2(size));

/** A word as a texture that repeats, with how often it fits into a cell of the pattern. */
export function createTextPattern(
  gl: Gl,
  text: string,
): { texture: GlTexture; scale: readonly [number, number] } {
  const canvas = document.createElement('canvas');
  const context = canvas.getContext('2d')!;
  context.font = 'bold 100px sans-serif';
  const widthPerPixel = context.measureText(text).width / 100;
  const fontSize = Math.max(1, Math.min(largestFont, longestText / widthPerPixel));
  canvas.width = toPowerOfTwo(Math.ceil(widthPerPixel * fontSize + margin));
  canvas.height = 2 * rowHeight;
  context.font = `bold ${fontSize}px sans-serif`;
  context.textAlign = 'center';
  context.textBaseline = 'middle';
  context.fillStyle = '#fff';
  // The second row is shifted like bricks.
  for (const [x, row] of [
    [0.5, 0],
    [0, 1],
    [1, 1],
  ] as const) {
    context.fillText(text, x * canvas.width, (row + 0.5) * rowHeight);
  }

  const texture = new GlTexture(gl);
  texture.updateContent(gl, canvas, gl.REPEAT, gl.LINEAR);
  // Small words stay smooth.
  gl.generateMipmap(gl.TEXTURE_2D);
  gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_MIN_FILTER, gl.LINEAR_MIPMAP_LINEAR);
  return { texture, scale: [(0.9 * rowHeight) / canvas.width, 0.45] };
}

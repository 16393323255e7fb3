/*
 * Draws the shapes of `MeshGen` on a real WebGL context and checks the pixels. A scene gives
 * `draw`, which turns a geometry into pixels, and `readAt`, which finds the pixel where a point in
 * space lands. Back faces are culled, so the tests also prove which way each side faces.
 */
import { type vec3, vec4 } from 'gl-matrix';
import { expect, onTestFinished, test } from 'vitest';
import type { Geometry } from './GlobeMesh';
import { MeshGen, shGizmo } from './MeshGen';
import { createTestRenderer, getBrightest, readPixel } from './testRenderer';

const size = 200;
/**
 * Shows the texture coordinates as red and green. Blue is full wherever something is drawn, even
 * where both coordinates are 0.
 */
const shUv = {
  name: 'shUv',
  vs: 'attribute vec3 aPos; attribute vec2 aUv; varying vec2 vUv; void main() { vUv = aUv; gl_Position = uMatMVP * vec4(aPos, 1.0); }',
  fs: 'varying vec2 vUv; void main() { gl_FragColor = vec4(vUv, 1.0, 1.0); }',
};

/** Looks at the globe from above the middle between the three axes. */
function createScene() {
  const { renderer, lookAt, draw } = createTestRenderer(size);
  lookAt(35, 45, size);
  renderer.gl.enable(renderer.gl.CULL_FACE);
  return {
    draw: (geometry: Geometry, sources = shUv) => {
      const mesh = renderer.createMesh(geometry);
      onTestFinished(() => mesh.release());
      return draw(() => mesh.render(renderer.use(sources, 'off')!.set({ uScale: 1 })));
    },
    readAt(pixels: Uint8Array, [x, y, z]: vec3) {
      // The projection has no perspective, so no division by w is needed. Clip space runs from -1
      // to 1 with y upwards, rows from the top: `right` 0.5 gives column 150 of 200.
      const [right, up] = vec4.transformMat4(vec4.create(), [x!, y!, z!, 1], renderer.camera.matMVP);
      return readPixel(pixels, (size / 2) * (1 + right!), (size / 2) * (1 - up!));
    },
  };
}

test('the gizmo shows the axes in red, green and blue', () => {
  const { draw, readAt } = createScene();
  const pixels = draw(MeshGen.createGizmo(), shGizmo);
  const strong = expect.toSatisfy((byte: number) => byte > 160);
  // Inside a fin, which at x = 0.5 is about 0.09 wide. Its corners hold 255 and 160, so what lies
  // between them is above 160.
  expect(readAt(pixels, [0.5, 0.04, 0])).toEqual([strong, 0, 0]);
  expect(readAt(pixels, [0.04, 0.5, 0])).toEqual([0, strong, 0]);
  expect(readAt(pixels, [0.04, 0, 0.5])).toEqual([0, 0, strong]);

  const moved = draw(MeshGen.createGizmo(0.5, 0, 0, 400), shGizmo);
  // The first point again, halved by the scale and raised by 0.4.
  expect(readAt(moved, [0.25, 0.02, 0.4])).toEqual([strong, 0, 0]);
  expect(readAt(moved, [0.5, 0.04, 0])).toEqual([0, 0, 0]);
});

test('a plane carries its texture upright, and has its front below', () => {
  const { draw, readAt } = createScene();
  const plane = MeshGen.createPlane(0.1, 0.1, 0.7, 0.7, 0.3);
  // The viewer is above the plane and sees its back, which is culled.
  expect(getBrightest(draw(plane))).toBe(0);
  // Its other side is seen with the corners in the opposite order.
  const pixels = draw({ ...plane, indices: plane.indices!.toReversed() });
  const about = (share: number) => expect.toSatisfy((byte: number) => Math.abs(byte - 255 * share) < 8);
  // u grows with x, v falls as z grows: (0.25 - 0.1) / 0.6 = 0.25 and 1 - (0.55 - 0.1) / 0.6 =
  // 0.25.
  expect(readAt(pixels, [0.25, 0.3, 0.55])).toEqual([about(0.25), about(0.25), 255]);
  expect(readAt(pixels, [0.55, 0.3, 0.25])).toEqual([about(0.75), about(0.75), 255]);
});

test('a box shows the three sides that face the viewer; turned inside out, the other three', () => {
  const { draw } = createScene();
  const corners = [
    [0.2, 0.2, 0.2],
    [0.6, 0.6, 0.6],
  ] as const;
  const isSeen = (side: Geometry) => getBrightest(draw(side)) > 0;
  const [low, high] = [false, true];
  expect(MeshGen.createBlockMulti(...corners).map(isSeen)).toEqual([low, high, low, high, low, high]);
  expect(MeshGen.createBlockMulti(...corners, true).map(isSeen)).toEqual([high, low, high, low, high, low]);

  // Every fourth byte from the third on is blue, so each covered pixel counts once.
  const countLit = (pixels: Uint8Array) => pixels.filter((byte, at) => at % 4 === 2 && byte).length;
  const sides = MeshGen.createBlockMulti(...corners).map((side) => countLit(draw(side)));
  // The three visible sides of a box don't cover one another and the hidden ones add 0, so the
  // joined box must light as many pixels as its sides do one by one.
  expect(countLit(draw(MeshGen.createBlock(...corners)))).toBe(sides.reduce((sum, count) => sum + count));
});

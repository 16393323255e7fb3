/*
 * Checks how many animation frames `GlobeFrameLoop` lets pass between two drawings. Each run feeds
 * a fresh loop 17 frames by hand and lists those it drew. `RenderQuality` is shared by the tests,
 * so it is put back after each.
 */
import { store } from '@kovraCore';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { GlobeFrameLoop } from './GlobeFrameLoop';
import type { GlobeRenderer } from './GlobeRenderer';
import { RenderQuality } from './RenderQuality';

const { level } = RenderQuality;

beforeEach(() => {
  vi.stubGlobal('document', { hasFocus: () => true });
  store.set('visibility', true);
});
afterEach(() => {
  vi.unstubAllGlobals();
  Object.assign(RenderQuality, { level, cubeLoaded: false });
});

/** Numbers of the animation frames in which a globe that always changes is drawn. */
function listDrawnFrames(prepare?: (loop: GlobeFrameLoop) => void): number[] {
  let onFrame: FrameRequestCallback | undefined;
  // Only the newest callback is kept. The loop asks for its next frame inside the present one, so
  // each call below leaves the following one ready.
  vi.stubGlobal('requestAnimationFrame', (callback: FrameRequestCallback) => (onFrame = callback) && 1);
  const drawn: number[] = [];
  let frame = 0;
  const renderer = {
    gl: { isContextLost: () => false },
    isOutdated: true,
    ts: 0,
  } as unknown as GlobeRenderer;
  const update = () => (renderer.isOutdated = true);
  const loop = new GlobeFrameLoop(renderer, { update, draw: () => drawn.push(frame) });
  prepare?.(loop);
  loop.run();
  while (++frame <= 17) onFrame!(16 * frame);
  return drawn;
}

test('frames are the further apart the weaker the device is, and while the first map loads', () => {
  RenderQuality.setLevel(RenderQuality.HIGH);
  // The first frame is drawn at once; with a spacing of 6, frames 7 and 13 follow, and 19 is past
  // the end.
  expect(listDrawnFrames()).toEqual([1, 7, 13]);
  RenderQuality.cubeLoaded = true;
  expect(listDrawnFrames()).toEqual([1, 3, 5, 7, 9, 11, 13, 15, 17]);
  RenderQuality.setLevel(-1);
  expect(listDrawnFrames()).toEqual([1, 5, 9, 13, 17]);
  RenderQuality.setLevel(9);
  expect(listDrawnFrames()).toHaveLength(17);
});

test('when nobody wants the fast mode any more, frames are further apart', () => {
  Object.assign(RenderQuality, { level: RenderQuality.HIGH, cubeLoaded: true });
  const endTwice = (loop: GlobeFrameLoop) => [1, 2].forEach(() => loop.setRenderModeFast(false));
  expect(listDrawnFrames(endTwice)).toEqual([1, 7, 13]);
  // The count goes 1, 0, 0 because it stops at 0, so a single call brings the fast mode back.
  const resume = (loop: GlobeFrameLoop) => {
    endTwice(loop);
    loop.setRenderModeFast();
  };
  expect(listDrawnFrames(resume)).toHaveLength(9);
});

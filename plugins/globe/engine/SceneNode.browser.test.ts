/*
 * Draws a tree of two gizmos on a test canvas and reads the pixels back to see which nodes were
 * rendered, while facing directions and margin change between the checks.
 */
import { expect, onTestFinished, test } from 'vitest';
import { radiansPerDegree } from './GlobeUtils';
import { MeshGen, shGizmo } from './MeshGen';
import { SceneNode } from './SceneNode';
import { createTestRenderer } from './testRenderer';

test('a tree draws what faces the viewer, also below a parent that does not', () => {
  const { renderer, lookAt, draw } = createTestRenderer();
  const createNode = (x: number, y: number) => {
    const node = new SceneNode(renderer.createMesh(MeshGen.createGizmo(0.2, x, y, 300)));
    onTestFinished(() => node.release());
    return node;
  };
  // Between the two places, both are in view: to the left that at longitude 0, to the right that at 90° east.
  const [parent, child] = [createNode(600, 0), createNode(0, 600)];
  parent.addChild(child);
  const listSeen = (lon: number) => {
    lookAt(20, lon, 200);
    const pixels = draw(() => parent.render(renderer.use(shGizmo, 'off')!, renderer.camera.dirToCam));
    // Tells the halves of the 200 pixel wide canvas apart by column; alpha bytes are skipped
    // because the opaque clear fills them everywhere.
    const isLit = (isRight: boolean) =>
      pixels.some((byte, at) => at % 4 < 3 && byte > 0 && (at / 4) % 200 >= 100 === isRight);
    return { parent: isLit(false), child: isLit(true) };
  };
  renderer.use(shGizmo, 'off')!.set({ uScale: 1 });

  expect(listSeen(45)).toEqual({ parent: true, child: true });
  parent.setFacingAngles(-60 * radiansPerDegree, 0);
  expect(listSeen(45)).toEqual({ parent: false, child: true });
  // The viewer's cosine to longitude -60° is cos 20° × cos 105° ≈ -0.24; a margin of 30° adds sin
  // 30° = 0.5, which lifts the sum above zero.
  parent.setFacingAngles(-60 * radiansPerDegree, 0, 30 * radiansPerDegree);
  expect(listSeen(45)).toEqual({ parent: true, child: true });
  child.setFacing([0, -1, 0]);
  expect(listSeen(45)).toEqual({ parent: true, child: false });
});

/*
 * Checks in a real browser that an outdoor map shows up and goes away again, by reading back the
 * middle pixel. One orange picture stands in for all the map's files, and the faders are stepped
 * by hand instead of by a render loop.
 */
import { servers } from '@kovraCore';
import { expect, onTestFinished, test } from 'vitest';
import { createTestRenderer, readPixel } from '../engine/testRenderer';
import { ColorMapPainter } from '../weather/ColorMapPainter';
import { GlobeSceneStatic } from './GlobeSceneStatic';
import { getAlpha, StaticVisualizer } from './Visualizer';

test('the satellite map covers the globe in its own colours until it is taken away', async () => {
  const picture = new OffscreenCanvas(1024, 1024);
  const context = picture.getContext('2d')!;
  context.fillStyle = 'rgb(200 80 0)';
  context.fillRect(0, 0, 1024, 1024);
  const url = URL.createObjectURL(await picture.convertToBlob());
  // `servers` is shared, so its address is kept here and put back when the test ends.
  const { webSite } = servers;
  // What is added to the address must not change which file it names.
  Object.assign(servers, { webSite: `${url}#` });
  onTestFinished(() => {
    Object.assign(servers, { webSite });
    URL.revokeObjectURL(url);
  });

  const { renderer, lookAt, draw } = createTestRenderer();
  const scene = new GlobeSceneStatic(renderer, new ColorMapPainter(renderer));
  onTestFinished(() => scene.release());
  lookAt(0, 0, 200);
  const visualizer = new StaticVisualizer();
  const readMiddle = () => {
    for (const { fader } of visualizer.stages) fader?.update(2000);
    const pixels = draw(() => {
      for (const stage of visualizer.stages) {
        // Leaves the two outdoor maps, at 500 and 510, so the pixel stays black unless one of them
        // is drawn.
        const isOutdoorMap = stage.type === 'staticMap' && stage.rIndex >= 500;
        if (isOutdoorMap && getAlpha(stage)) scene.drawMap(stage.look, getAlpha(stage));
      }
    });
    return readPixel(pixels, 100, 100);
  };
  expect(readMiddle()).toEqual([0, 0, 0]);
  visualizer.updateMaps('sat');
  // Polling is needed because the pictures load only after the first drawing asks for them. A
  // precision of -0.7 allows a difference of 10^0.7 / 2, about 2.5 per channel.
  await expect.poll(readMiddle).toEqual([200, 80, 0].map((byte) => expect.closeTo(byte, -0.7)));
  visualizer.updateMaps();
  expect(readMiddle()).toEqual([0, 0, 0]);
});

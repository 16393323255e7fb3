import { expect, onTestFinished, test } from 'vitest';
import * as strayTaps from './strayTaps';

test('the second of two quick taps on a button does not reach the map below it', () => {
  strayTaps.init();
  document.body.innerHTML = '<div id="map-container"></div><button></button>';
  onTestFinished(() => document.body.replaceChildren());
  const heard: string[] = [];
  const map = document.querySelector('#map-container')!;
  for (const type of ['click', 'dblclick']) map.addEventListener(type, () => heard.push(type));
  const tap = (selector: string, clientX: number, type = 'click') =>
    document.querySelector(selector)!.dispatchEvent(new MouseEvent(type, { bubbles: true, clientX }));

  tap('button', 100);
  tap('#map-container', 104);
  tap('#map-container', 104, 'dblclick');
  expect(heard).toEqual([]);
  // Elsewhere a tap is one of its own, and the map's own double taps zoom.
  tap('#map-container', 200);
  tap('#map-container', 200);
  tap('#map-container', 200, 'dblclick');
  expect(heard).toEqual(['click', 'click', 'dblclick']);
});

/*
 * Drives real maps in a browser page and checks that the facade's answers, the engine's state and
 * the drawn pixels agree. Gestures go as device input through the browser's debugging protocol,
 * with the points moved from the test's frame to the whole page, while clicks on elements are
 * plain DOM events. A test takes a map from showReadyMap, acts on it, and waits with settle or
 * vi.waitFor where the engine eases; jumps are checked at once. The expected numbers rest on a map
 * of 400 by 300 pixels at facade zoom 5, unless a test asks for another.
 */
import { cdp } from 'vitest/browser';
import { describe, expect, test, vi } from 'vitest';
import { CanvasLayer } from '../layers/CanvasLayer';
import { DomEvent } from '../dom/DomEvent';
import { DomUtil } from '../dom/DomUtil';
import { getGpuContext } from '../engine';
import { FacadeLayer } from '../base/FacadeLayer';
import { GridLayer } from '../layers/GridLayer';
import { LatLngBounds } from '../geometry/LatLngBounds';
import { readPixels, showReadyMap, waitForFrame } from '../testMap';
import { TileLayer } from '../layers/TileLayer';
import type { FacadePointerEvent } from '../base/FacadeEvented';
import type { TesseraMap } from './TesseraMap';

type BrowserInput = { send(method: string, parameters: object): Promise<unknown> };

/** Input as the browser gets it from the device, at a point of the test's own frame. */
function sendInput(
  method: string,
  { x = 0, y = 0, ...parameters }: Record<string, unknown>,
): Promise<unknown> {
  // The protocol counts points from the corner of the whole page, so the offset of the test's
  // frame is added. Outside a frame the offset is zero.
  const frame = window.frameElement?.getBoundingClientRect() ?? { left: 0, top: 0 };
  const place = { x: Number(x) + frame.left, y: Number(y) + frame.top };
  return (cdp() as unknown as BrowserInput).send(`Input.${method}`, { ...place, ...parameters });
}

/**
 * A finger's id is its index in the list, so the points must come in the same order from call to
 * call for the engine to follow them. Without points, as for touchEnd, the list is empty and the
 * fingers are lifted.
 */
const touch = (type: string, ...points: [number, number][]) => {
  const { left, top } = window.frameElement!.getBoundingClientRect();
  const touchPoints = points.map(([x, y], id) => ({ x: x + left, y: y + top, id }));
  return (cdp() as unknown as BrowserInput).send('Input.dispatchTouchEvent', { type, touchPoints });
};

/**
 * A released drag can glide on, so positions are compared after the engine has stopped moving.
 */
const settle = (map: TesseraMap) => vi.waitFor(() => expect(map.engineMap.isMoving()).toBe(false));

describe('panning and zooming', () => {
  test('with the mouse', async () => {
    const map = await showReadyMap();
    const onClick = vi.fn();
    map.on('click', onClick);
    const before = map.latLngToContainerPoint([50, 15]);
    const mouse = (type: string, x: number, y: number) =>
      sendInput('dispatchMouseEvent', { type, x, y, button: 'left', buttons: 1, clickCount: 1 });
    await mouse('mousePressed', 200, 150);
    for (const x of [210, 230, 260]) await mouse('mouseMoved', x, 160);
    await mouse('mouseReleased', 260, 160);
    await settle(map);
    // The pointer has gone 60 pixels to the right, from 200 to 260. Asking for more than 40 leaves
    // room for the part of the way that passes before the engine takes the press for a drag.
    expect(map.latLngToContainerPoint([50, 15]).x).toBeGreaterThan(before.x + 40);
    // The browser makes a click of a press and release on the same element, so the map has to hold
    // that click back after a drag.
    expect(onClick).not.toHaveBeenCalled();
    const zoom = map.getZoom();
    // A negative deltaY turns the wheel away from the user, which zooms in. The zoom follows over
    // several frames, hence the wait below.
    await sendInput('dispatchMouseEvent', { type: 'mouseWheel', x: 200, y: 150, deltaX: 0, deltaY: -200 });
    await vi.waitFor(() => expect(map.getZoom()).toBeGreaterThan(zoom + 0.2));
  });

  test('with fingers, also while the map gets another size', async () => {
    const map = await showReadyMap();
    const { engineMap } = map;
    const before = map.latLngToContainerPoint([50, 15]);
    await touch('touchStart', [200, 150]);
    for (const x of [190, 170, 150]) {
      // The height goes through 290, 270 and 250 pixels while the finger is down, so a resize
      // falls between the moves of one gesture.
      engineMap.getContainer().style.height = `${x + 100}px`;
      // Without a listener, once returns a promise. Asked for in the same turn as the new height,
      // it cannot miss the event.
      await engineMap.once('resize');
      await touch('touchMove', [x, 150]);
    }
    engineMap.getContainer().style.height = '200px';
    await engineMap.once('resize');
    const pane = DomUtil.getPosition(map._mapPane);
    // A layer point plus the pane's position is a container point, which must agree with the
    // engine's own projection, here in the order longitude, latitude. A precision of -0.5 allows a
    // difference of about 1.6 pixels, half of 10 to the power 0.5.
    expect(map.latLngToLayerPoint([50, 15]).add(pane).y).toBeCloseTo(engineMap.project([15, 50]).y, -0.5);
    await touch('touchEnd');
    await settle(map);
    expect(map.latLngToContainerPoint([50, 15]).x).toBeLessThan(before.x - 35);

    await touch('touchStart', [180, 150], [220, 150]);
    // The fingers start 40 pixels apart and end 160 apart, with their middle staying at 200. Four
    // times the distance is two zoom levels, so from 5 the map should come near 7; more than 6 is
    // enough here.
    for (const spread of [30, 50, 80]) await touch('touchMove', [200 - spread, 150], [200 + spread, 150]);
    await touch('touchEnd');
    await settle(map);
    expect(map.getZoom()).toBeGreaterThan(6);
    expect(map.engineMap.getBearing()).toBe(0);
  });

  test('with keys, while the map has the focus', async () => {
    const map = await showReadyMap();
    const press = async (key: string, keyCode: number) => {
      await sendInput('dispatchKeyEvent', { type: 'keyDown', key, windowsVirtualKeyCode: keyCode });
      await sendInput('dispatchKeyEvent', { type: 'keyUp', key, windowsVirtualKeyCode: keyCode });
      await vi.waitFor(() => expect(map.draggingMoving).toBe(false));
    };
    // Key input goes to the focused element, so without this the presses would not reach the map.
    map.engineMap.getCanvas().focus();
    await press('ArrowRight', 39);
    await vi.waitFor(() => expect(map.getCenter().lng).toBeGreaterThan(16));
    await settle(map);
    await press('+', 187);
    await vi.waitFor(() => expect(map.getZoom()).toBe(6));
  });
});

test('facade zooms are one more than the engine’s', async () => {
  const map = await showReadyMap({ minZoom: 3, maxZoom: 16 });
  expect([map.getZoom(), map.engineMap.getZoom()]).toEqual([5, 4]);
  // The limits were given as facade zooms 3 and 16 but are read in engine zooms, one lower.
  expect([map.getMinZoom(), map.getMaxZoom()]).toEqual([2, 15]);
  // The 11 is an engine zoom, which is 12 for the facade, so the wish for 20 ends at 12.
  map.setMaxZoom(11).setZoom(20);
  expect(map.getZoom()).toBe(12);
  // The height decides: these latitudes span about 22.6 pixels at zoom 0, so 300 pixels hold them
  // up to zoom 3.7, which is rounded down to 3.
  expect(map.getBoundsZoom(new LatLngBounds([40, 0], [60, 30]))).toBe(3);
});

test('the view jumps, or eases when asked to', async () => {
  const map = await showReadyMap();
  map.setView([40, 10], 6);
  expect(map.getCenter().equals([40, 10], 1e-6)).toBe(true);
  map.panBy([30, 0], { animate: true, duration: 100 });
  expect(map.draggingMoving).toBe(true);
  await settle(map);
  // The centre is at 200, 150. Panning by 30 moves the view to the right, so the old centre now
  // stands at 170.
  expect(map.latLngToContainerPoint([40, 10]).round()).toMatchObject({ x: 170, y: 150 });
  // The place under this container point must stay under it while the zoom changes around it.
  const fixed = map.containerPointToLatLng([300, 100]);
  map.setZoomAround([300, 100], 7);
  expect(map.latLngToContainerPoint(fixed).distanceTo([300, 100])).toBeLessThan(0.1);
});

describe('bounds are brought into the middle of the room beside the paddings', () => {
  // On 400 by 300 pixels these leave the room from 20 to 260 across and from 10 to 170 down, so
  // its middle is 140, 90.
  const paddings = { paddingTopLeft: [20, 10], paddingBottomRight: [140, 130] } as const;

  // The last number is the expected zoom. The first bounds fit up to about 6.3, again because of
  // their height. A single place would fit at any zoom and stops at the maxZoom 13 of the call.
  // The last bounds would need less than 2 and stop at the map's minZoom 4.
  test.each([
    ['that fit', 46, 10, 48, 13, 6],
    ['of one place', 46, 8, 46, 8, 13],
    ['too large for the lowest zoom', -34, 0, 50, 100, 4],
  ])('%s', async (_, south, west, north, east, zoom) => {
    const map = await showReadyMap({ minZoom: 4, maxZoom: 16 });
    const bounds = new LatLngBounds([south, west], [north, east]);
    const expectInMiddle = () => {
      // The middle is taken between projected corners, since in Mercator the mean latitude does
      // not lie halfway in pixels.
      const first = map.latLngToContainerPoint([north, west]);
      const last = map.latLngToContainerPoint([south, east]);
      expect(first.add(last).divideBy(2).distanceTo([140, 90])).toBeLessThan(0.1);
      expect(Math.floor(map.getZoom())).toBe(zoom);
    };
    map.fitBounds(bounds, { ...paddings, maxZoom: 13 });
    expectInMiddle();
    // Going elsewhere first keeps the second check from passing on the view that fitBounds left
    // behind.
    map.setView([0, 0], 7).flyToBounds(bounds, { ...paddings, maxZoom: 13 });
    expectInMiddle();
  });
});

test('panes stay on their places while the map pans, zooms and crosses the date line', async () => {
  // At zoom 5 a degree is about 22.8 pixels, so this view reaches from about 170.2 to 187.8
  // degrees and has the date line inside it.
  const map = await showReadyMap({ center: [0, 179], zoom: 5 });
  const element = document.createElement('i');
  element.style.position = 'absolute';
  const layer = Object.assign(new FacadeLayer(), {
    onAdd: () => layer.getPane()?.append(element),
    onRemove: () => element.remove(),
  });
  map.addLayer(layer);
  // Layer points hold through a pan, as the pane carries the element along, but not through a
  // change of zoom. So place is called again after setZoom and not after panBy.
  const place = () => DomUtil.setPosition(element, map.latLngToLayerPoint([1, 178]));
  const expectInPlace = (place: [number, number]) => {
    const { x, y } = map.latLngToContainerPoint(place);
    // Page coordinates are compared with container points directly, which presumes that the map
    // stands in the page's top left corner.
    const { left, top } = element.getBoundingClientRect();
    expect(Math.abs(left - x)).toBeLessThan(1);
    expect(Math.abs(top - y)).toBeLessThan(1);
  };
  place();
  expectInPlace([1, 178]);
  map.panBy([-37, 20]);
  expectInPlace([1, 178]);
  map.setZoom(6.5);
  place();
  expectInPlace([1, 178]);
});

test('tile columns go on beyond the date line, rows end at the poles', async () => {
  const map = await showReadyMap({ center: [60, 179], zoom: 3, width: 600, height: 800 });
  const { min, max } = map.getTileBounds(3);
  // Zoom 3 has the columns 0 to 7. The 600 pixels around longitude 179 reach from 6.8 to 9.2
  // columns, so 8 and 9 are columns of the next world and are not wrapped to 0 and 1.
  expect([min.x, max.x]).toEqual([6, 9]);
  expect(min.y).toBeGreaterThanOrEqual(0);
  expect(max.y).toBeLessThanOrEqual(7);
});

describe('page events', () => {
  const press = (type: string, element: Element, x = 100, y = 100) => {
    // Bubbling lets listeners on outer elements hear the event, and a cancelable one shows through
    // defaultPrevented whether the map has held back the browser's own action.
    const event = new MouseEvent(type, { bubbles: true, cancelable: true, clientX: x, clientY: y });
    element.dispatchEvent(event);
    return event;
  };

  test('a click on the bare map tells the place, after its preclick', async () => {
    const map = await showReadyMap();
    const events: FacadePointerEvent[] = [];
    map.on('preclick click contextmenu', (event: FacadePointerEvent) => events.push(event));
    const canvas = map.engineMap.getCanvas();
    press('click', canvas);
    expect(press('contextmenu', canvas).defaultPrevented).toBe(true);
    expect(events.map(({ type }) => type)).toEqual(['preclick', 'click', 'contextmenu']);
    expect(map.latLngToContainerPoint(events[1]!.latlng).distanceTo([100, 100])).toBeLessThan(0.1);
    expect(events[1]!.containerPoint).toMatchObject({ x: 100, y: 100 });
  });

  test('an element’s layer gets its events instead of the map', async () => {
    const map = await showReadyMap();
    const [onLayer, onMap] = [vi.fn(), vi.fn()];
    const layer = new FacadeLayer().addTo(map).on('click', onLayer);
    map.on('click', onMap);
    const element = DomUtil.create('div', '', map.getPane('markerPane'));
    layer.addInteractiveTarget(element);
    press('click', element);
    expect([onLayer.mock.calls.length, onMap.mock.calls.length]).toEqual([1, 0]);
    layer.removeInteractiveTarget(element);
    press('click', element);
    // From here a click inside the element must not reach the map, so the counts below stay at one
    // each: the first click for the layer, the second, after the target's removal, for the map.
    DomEvent.disableClickPropagation(element);
    press('click', DomUtil.create('b', '', element));
    expect([onLayer.mock.calls.length, onMap.mock.calls.length]).toEqual([1, 1]);
  });
});

describe('engine layers', () => {
  // A background fills the whole canvas, so one pixel tells which layer is on top.
  const background = (id: string, color: string) =>
    ({ id, type: 'background', paint: { 'background-color': color } }) as const;

  test('stand by their buckets, whatever the order of their adding', async () => {
    const map = await showReadyMap();
    map.addEngineOrderedLayerToBucket(background('A', 'red'), 200);
    map.addEngineOrderedLayerToBucket(background('B', 'lime'), 100);
    map.addEngineOrderedLayerToBucket(background('D', 'transparent'));
    map.addEngineOrderedLayerToBucket(background('C', 'blue'), 200);
    // B has the lowest bucket, C comes above A as the later one of bucket 200, and D without a
    // number is above the numbered ones. D is transparent, so the pixel shows the blue of C.
    expect(map.engineMap.getLayersOrder()).toEqual(['B', 'A', 'C', 'D']);
    expect(await readPixels(map, [[50, 50]])).toEqual([[0, 0, 255, 255]]);
    map.moveEngineOrderedLayerToBucket('B', 300);
    expect(map.engineMap.getLayersOrder()).toEqual(['A', 'C', 'B', 'D']);
    await waitForFrame(map);
    expect(await readPixels(map, [[50, 50]])).toEqual([[0, 255, 0, 255]]);
  });

  test('a layer that the engine refuses is forgotten again', async () => {
    // The engine's refusals are logged as errors; the silent mock keeps the expected ones out of
    // the test's output.
    const log = vi.spyOn(console, 'error').mockImplementation(() => {});
    const map = await showReadyMap();
    map.addEngineOrderedLayerToBucket(background('A', 'red'), 200);
    map.addEngineOrderedLayerToBucket(background('A', 'blue'), 300);
    // The refused second A leaves one entry in the ordering, under 300, and the first A in the
    // engine.
    expect(map._layerOrdering._stringifyState()).toBe('300: A\n');
    expect(map.engineMap.getLayersOrder()).toEqual(['A']);
    // Removing A directly in the engine leaves it in the ordering. B is then to go below a layer
    // that the engine does not have, is refused, and must vanish from the ordering too.
    map.engineMap.removeLayer('A');
    map.addEngineOrderedLayerToBucket(background('B', 'red'), 100);
    expect(map._layerOrdering.has('B')).toBe(false);
    expect(map.engineMap.getLayersOrder()).toEqual([]);
    log.mockRestore();
  });
});

test('the zoom buttons work up to the limits', async () => {
  const map = await showReadyMap({ zoomControl: true, minZoom: 4, maxZoom: 9 });
  const [zoomIn, zoomOut] = map.getContainer().querySelectorAll('.tessera-control-zoom a');
  // With shift a click goes three steps at once, from 5 to 8.
  zoomIn!.dispatchEvent(new MouseEvent('click', { bubbles: true, cancelable: true, shiftKey: true }));
  await vi.waitFor(() => expect(map.getZoom()).toBe(8));
  map.setZoom(4);
  expect(zoomOut!.getAttribute('aria-disabled')).toBe('true');
  expect(zoomIn!.getAttribute('aria-disabled')).toBe('false');
  const control = map.zoomControl!;
  map.remove();
  expect(map.getControlCorner('topleft')).toBeUndefined();
  expect(() => control.addTo(map)).toThrow('control container is not initialized');
});

test('a removed map leaves nothing in its element and no GPU context', async () => {
  const map = await showReadyMap({ zoomControl: true, layers: [new CanvasLayer(), new GridLayer()] });
  const container = map.getContainer();
  // Fetched before the removal, so that the context can still be asked afterwards whether it is
  // lost.
  const gl = getGpuContext(map.engineMap);
  await waitForFrame(map);
  map.remove();
  expect(container.childElementCount).toBe(0);
  expect(gl.isContextLost()).toBe(true);
  expect(map.interactiveTargets).toEqual({});
});

test('on a screen with finer pixels the map is as sharp as the screen', async () => {
  const matchMedia = vi.spyOn(window, 'matchMedia');
  const map = await showReadyMap({ width: 400 });
  for (const ratio of [2, 3]) {
    vi.stubGlobal('devicePixelRatio', ratio);
    // A change makes the map ask matchMedia anew for the new ratio, so the latest result is the
    // query that is being listened to.
    matchMedia.mock.results.at(-1)!.value.dispatchEvent(new Event('change'));
    expect([map.engineMap.getCanvas().width, map.webGLPixelRatio]).toEqual([400 * ratio, ratio]);
  }
  vi.unstubAllGlobals();
  matchMedia.mockRestore();
});

test('layers come and go while the GPU context is lost', async () => {
  const map = await showReadyMap();
  const layer = new TileLayer('/{z}/{x}/{y}.png', { layerId: 'tiles' }).addTo(map);
  // The listener is set before the context is given up, so the event cannot be missed.
  const isLost = new Promise((resolve) => map.engineMap.once('webglcontextlost', resolve));
  getGpuContext(map.engineMap).getExtension('WEBGL_lose_context')?.loseContext();
  await isLost;
  expect(map.engineMap.getLayer('tiles')).toBeUndefined();
  // Nothing is expected of these calls but that they do not throw while the engine has no layers
  // to change.
  layer.setOpacity(0.5).remove();
  new CanvasLayer().addTo(map).remove();
  map.setView([10, 10], 6);
  expect(map.getZoom()).toBe(6);
});

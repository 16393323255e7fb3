/*
 * Drives markers in a real browser and checks dragging, clicks, panning at the edge, stacking and
 * icons. Pointer input goes through the browser's debugging protocol, so that the browser itself
 * derives the clicks from presses and releases, as it does for a user. Every test starts with a
 * new map and an empty `seen`; listeners push names into it as they fire, so comparing it checks
 * both what fired and in which order. Where nothing more may follow, a test waits with `settle`
 * before it compares.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { cdp, page } from 'vitest/browser';
import { divIcon, Icon, icon, type Marker, marker, type TesseraMap } from '../index';
import { showTestMap } from '../testMap';

let map: TesseraMap;
let seen: string[];
beforeEach(async () => {
  // A page that fits the browser's window is not scaled, so that pixels of the input are pixels of the page.
  await page.viewport(400, 600);
  map = showTestMap();
  seen = [];
});
afterEach(() => map.remove());

/**
 * Markers and input share the same numbers, which holds as long as the map's container starts at
 * the corner of the page.
 */
const at = (x: number, y: number) => map.containerPointToLatLng([x, y]);
/**
 * The `b` gives tests something to click that lies inside the icon but is not the icon element.
 */
const dot = (size = 30) => divIcon({ iconSize: [size, size], html: '<b style="display:block">x</b>' });
/**
 * Rounded, because the way through latitude and longitude leaves fractions of a pixel.
 */
const getPlace = (shown: Marker) => map.latLngToContainerPoint(shown.getLatLng()).round();

function record(shown: Marker, types: string): Marker {
  for (const type of types.split(' ')) shown.on(type, () => seen.push(type));
  return shown;
}

/** Input as the browser gets it from the system. */
const input = {
  async mouse(type: 'mousePressed' | 'mouseMoved' | 'mouseReleased', x: number, y: number) {
    // The mask of buttons held: 1 is the left one, and after the release none is left. A move is
    // thus always sent with the button down.
    const buttons = type === 'mouseReleased' ? 0 : 1;
    await cdp().send('Input.dispatchMouseEvent', { type, x, y, button: 'left', buttons, clickCount: 1 });
  },
  // The points are the fingers still on the screen, so an end or a cancel passes none.
  async touch(
    type: 'touchStart' | 'touchMove' | 'touchEnd' | 'touchCancel',
    ...touchPoints: { x: number; y: number }[]
  ) {
    await cdp().send('Input.dispatchTouchEvent', { type, touchPoints });
  },
  // Needs at least one point. A path of a single point is a plain click, with no move between
  // press and release. The helpers are reached through `input` and not `this`, because the tests
  // pass these methods around on their own.
  async dragMouse(...path: [number, number][]) {
    await input.mouse('mousePressed', ...path[0]!);
    for (const point of path.slice(1)) await input.mouse('mouseMoved', ...point);
    await input.mouse('mouseReleased', ...path.at(-1)!);
  },
  async dragFinger(...path: [number, number][]) {
    await input.touch('touchStart', { x: path[0]![0], y: path[0]![1] });
    for (const [x, y] of path.slice(1)) await input.touch('touchMove', { x, y });
    await input.touch('touchEnd');
  },
};
/**
 * Gives late events time to arrive, so that a name missing from `seen` really did not fire.
 */
const settle = () => new Promise((resolve) => setTimeout(resolve, 100));

describe('dragging', () => {
  test.each([{ drag: input.dragMouse }, { drag: input.dragFinger }])(
    '$drag moves the marker, not the map, and clicks nothing',
    async ({ drag }) => {
      const shown = marker(at(100, 100), { draggable: true, icon: dot() }).addTo(map);
      record(shown, 'click movestart dragstart drag dragend');
      map.on('click preclick', ({ type }) => seen.push(`map ${type}`));
      map.engineMap.on('click', () => seen.push('engine click'));
      const center = map.getCenter();
      // The press is 5 and 3 pixels off the marker's position. The pointer travels 100 and 60
      // pixels, and so must the marker, from 100, 100 to 200, 160, without jumping to the pointer.
      await drag([105, 103], [150, 120], [205, 163]);
      await settle();
      expect(getPlace(shown)).toMatchObject({ x: 200, y: 160 });
      // Two moves give two `drag` events; the first also starts the drag. No click of the marker,
      // the map or the engine may follow the release.
      expect(seen).toEqual(['movestart', 'dragstart', 'drag', 'drag', 'dragend']);
      expect(map.getCenter().equals(center)).toBe(true);
      expect(document.body.classList).not.toContain('tessera-dragging');
    },
  );

  test('a click after a drag is a click again', async () => {
    const shown = record(
      marker(at(100, 100), { draggable: true, icon: dot() }).addTo(map),
      'click dragstart',
    );
    await input.dragMouse([100, 100], [150, 100]);
    // The marker now lies at 150, 100, and this path of one point clicks it there.
    await input.dragMouse([150, 100]);
    await settle();
    expect(seen).toEqual(['dragstart', 'click']);
    expect(shown.getLatLng().equals(at(150, 100), 0.05)).toBe(true);
  });

  // Each drag ends in a way that leaves the browser's click on another element or leaves it out.
  // Whatever holds back the click after a drag must not linger and swallow the next real one.
  test.each<[string, (dragged: Marker) => Promise<void>]>([
    ['a mouse onto another marker', () => input.dragMouse([100, 100], [200, 150], [300, 200])],
    ['a mouse out of the page', () => input.dragMouse([100, 100], [200, 150], [-40, 150])],
    ['a finger onto another marker', () => input.dragFinger([100, 100], [200, 150], [300, 200])],
    [
      'a finger that the system takes away',
      async () => {
        await input.touch('touchStart', { x: 100, y: 100 });
        for (const x of [150, 200]) await input.touch('touchMove', { x, y: 100 });
        await input.touch('touchCancel');
      },
    ],
    [
      'a mouse whose marker goes meanwhile',
      async (dragged) => {
        await input.mouse('mousePressed', 100, 100);
        await input.mouse('mouseMoved', 200, 150);
        // The icon leaves the page between press and release, so the release no longer reaches it.
        dragged.remove();
        await input.mouse('mouseReleased', 200, 150);
      },
    ],
  ])('a drag by %s clicks nothing, and the next click counts', async (_, drag) => {
    const dragged = marker(at(100, 100), { draggable: true, icon: dot() }).addTo(map);
    record(marker(at(300, 200), { icon: dot() }).addTo(map), 'click');
    map.on('click', () => seen.push('map'));
    // Reports of the browser, such as interventions, land in `seen` too and so fail the
    // comparison.
    const complaints = new ReportingObserver((reports) => seen.push(JSON.stringify(reports)));
    complaints.observe();
    await drag(dragged);
    // Bare map, away from both markers: the only click that may be recorded.
    await input.dragMouse([50, 250]);
    await settle();
    complaints.disconnect();
    expect(seen).toEqual(['map']);
  });

  test('the next click counts, though the page has been too busy for its timers', async () => {
    marker(at(100, 100), { draggable: true, icon: dot() }).addTo(map);
    map.on('click', () => seen.push('map'));
    // With `setTimeout` faked and never advanced, no timeout runs between the drag and the next
    // click, as on a page that is too busy.
    vi.useFakeTimers({ toFake: ['setTimeout'] });
    await input.dragMouse([100, 100], [200, 150], [300, 200]);
    await input.dragMouse([50, 250]);
    // Must come before `settle`, whose own timeout would otherwise never fire.
    vi.useRealTimers();
    await settle();
    expect(seen).toEqual(['map']);
  });

  // The cases lie on either side of the limit between a click and a drag: 1 and 1 pixels still
  // click, 2 and 1 already drag.
  test.each([
    { travel: [1, 1], isDrag: false },
    { travel: [2, 1], isDrag: true },
  ])('a travel of $travel pixels', async ({ travel: [x = 0, y = 0], isDrag }) => {
    const shown = marker(at(100, 100), { draggable: true, icon: dot() }).addTo(map);
    record(shown, 'dragstart click');
    await input.dragMouse([100, 100], [100 + x, 100 + y]);
    await settle();
    expect(seen).toEqual([isDrag ? 'dragstart' : 'click']);
    // Asked after the release: the answer of the last press stays until another one.
    expect(shown.dragging?.moved()).toBe(isDrag);
  });

  test('panning the map by a marker that can’t be dragged clicks nothing', async () => {
    record(marker(at(100, 100), { icon: dot() }).addTo(map), 'click dragstart');
    await input.dragMouse([100, 100], [130, 110], [160, 120]);
    await settle();
    expect(seen).toEqual([]);
    expect(getPlace(marker(at(160, 120)))).toMatchObject({ x: 160, y: 120 });
  });

  test('near the edge the map pans along, by 4 pixels a frame at 20 of 50 pixels', async () => {
    const shown = marker(at(200, 150), { draggable: true, autoPan: true, icon: dot() }).addTo(map);
    const steps: number[] = [];
    // Wrapped to note the width of each step; `call` keeps the map as `this` of the real method.
    const { panBy } = map;
    map.panBy = (offset, options) => {
      steps.push((offset as { x: number }).x);
      return panBy.call(map, offset, options);
    };
    await input.mouse('mousePressed', 200, 150);
    await input.mouse('mouseMoved', 370, 150);
    // The pointer rests after its one move, so further steps can only come from frames that ask
    // for the next.
    await expect.poll(() => steps.length).toBeGreaterThan(3);
    // The map has moved, yet the marker is still under the pointer.
    expect(getPlace(shown)).toMatchObject({ x: 370, y: 150 });
    // The view is 400 wide, so 370 lies 20 pixels inside a zone that starts at 350: 20 / 50 of a
    // speed of 10 is 4.
    expect(steps[0]).toBeCloseTo(4, 1);
    await input.mouse('mouseMoved', 200, 150);
    await expect.poll(() => getPlace(shown).x).toBe(200);
    // Back in the middle, the count of steps must stand still.
    const { length } = steps;
    await settle();
    expect(steps).toHaveLength(length);
    await input.mouse('mouseReleased', 200, 150);
  });

  test('a zoom under way leaves the icon under the pointer’s path', async () => {
    const shown = marker(at(100, 100), { draggable: true, icon: dot() }).addTo(map);
    await input.mouse('mousePressed', 100, 100);
    await input.mouse('mouseMoved', 150, 100);
    map.setZoom(6);
    // Read after the zoom, which has moved the marker on the screen; the next 10 pixels of the
    // pointer must add to this place and not to the one before.
    const { x, y } = getPlace(shown);
    await input.mouse('mouseMoved', 160, 100);
    expect(getPlace(shown)).toMatchObject({ x: x + 10, y });
    await input.mouse('mouseReleased', 160, 100);
  });

  test('a marker removed while it is dragged lets others be dragged', async () => {
    const gone = marker(at(100, 100), { draggable: true, icon: dot() }).addTo(map);
    const other = marker(at(300, 200), { draggable: true, icon: dot() }).addTo(map);
    await input.mouse('mousePressed', 100, 100);
    await input.mouse('mouseMoved', 150, 100);
    gone.remove();
    // The release comes when the dragged marker is already gone; the next press must still start a
    // drag of the other.
    await input.mouse('mouseReleased', 150, 100);
    await input.dragMouse([300, 200], [250, 150]);
    expect(getPlace(other)).toMatchObject({ x: 250, y: 150 });
  });

  test('a changed icon keeps what the caller has said about dragging, and a drag under way', async () => {
    const shown = marker(at(100, 100), { draggable: true, icon: dot() }).addTo(map);
    await input.mouse('mousePressed', 100, 100);
    await input.mouse('mouseMoved', 150, 100);
    // The icon changes while the button is down, and the next move must carry on with the same
    // drag.
    shown.setIcon(dot(20));
    await input.mouse('mouseMoved', 200, 100);
    await input.mouse('mouseReleased', 200, 100);
    expect(getPlace(shown)).toMatchObject({ x: 200, y: 100 });
    shown.dragging?.disable();
    // A picture in place of a `div`. Dragging must stay off although the option `draggable` is
    // still true.
    shown.setIcon(icon({ iconUrl: 'data:,' }));
    expect(shown.dragging?.enabled()).toBe(false);
    expect(marker(at(0, 0), { draggable: true, interactive: false }).addTo(map).dragging).toBeUndefined();
  });
});

test('a click on something inside the icon fires once on the marker, also after new icons', async () => {
  const shown = record(marker(at(100, 100), { icon: dot() }).addTo(map), 'click');
  map.on('click', () => seen.push('map'));
  // Listeners left over from an earlier icon would show as a second click.
  for (const size of [20, 40, 30]) shown.setIcon(dot(size));
  // `click()` runs its listeners before it returns, so no waiting is needed.
  shown.getElement()?.querySelector('b')?.click();
  expect(seen).toEqual(['click']);
});

test('placing, order and raising', () => {
  const shown = marker(map.layerPointToLatLng([100.4, 200.6]), {
    icon: dot(22),
    riseOnHover: true,
    zIndexOffset: 7,
  });
  const { style } = shown.addTo(map).getElement()!;
  expect(style.transform).toBe('translate3d(100px, 201px, 0px)');
  // The margins are half of 22, which centres the icon. The order is the rounded y plus the
  // offset: 201 + 7 = 208, and hovering adds 250 to make 458.
  expect([style.marginLeft, style.marginTop, style.zIndex]).toEqual(['-11px', '-11px', '208']);
  shown.fire('mouseover');
  expect(style.zIndex).toBe('458');
  shown.fire('mouseout');
  expect(style.zIndex).toBe('208');
});

describe('icons', () => {
  test('the standard marker takes its pictures from the folder set before it is made', () => {
    const { imagePath } = Icon.defaultOptions;
    Icon.defaultOptions.imagePath = '/pins/';
    const standard = new Icon.Default();
    // Put back before any picture is made, so the expected paths show that the folder was read in
    // the constructor. The defaults are shared with the other tests as well.
    Icon.defaultOptions.imagePath = imagePath;
    expect((standard.createIcon() as HTMLImageElement).getAttribute('src')).toBe('/pins/marker-icon.png');
    const shadow = standard.createShadow();
    expect(shadow?.getAttribute('src')).toBe('/pins/marker-shadow.png');
    expect([shadow?.style.width, shadow?.style.marginTop]).toEqual(['41px', '-41px']);
  });

  test.each([
    { options: { iconUrl: null }, message: 'iconUrl not set in Icon options (see the docs).' },
    { options: { shadowUrl: 'x.png' }, message: /its shadow size must also be specified/ },
  ])('$options can’t be shown', ({ options, message }) => {
    expect(() => marker([0, 0], { icon: icon(options) }).addTo(map)).toThrow(message);
  });
});

/*
 * Leaves a page by hand, with beforeunload and pagehide, and checks what is then in sessionStorage
 * or what takeRun gives back. The listeners are set up once and serve all tests, so a test that
 * changes the address or the chosen hour puts it back at its end.
 */
import { afterEach, beforeAll, expect, test } from 'vitest';
import { store } from '../foundation/settings/store';
import { setMap } from '../render/map/mapInstance';
import * as address from './address/location';
import type { Plugin } from './plugin-classes/Plugin';
import { init, noteAddress, takeRun } from './runRecord';
import { init as initCourse } from './course';
import type { LeftWay } from './wayBack';

beforeAll(() => {
  // The same place and zoom as in the address '#?47.000,8.000,7' below.
  setMap({ getCenter: () => ({ lat: 47, lng: 8 }), getZoom: () => 7 } as never);
  init();
});
afterEach(() => sessionStorage.clear());

test('a page that is left keeps large files, unless that would cost all else', () => {
  let size = 1e6;
  const createScreen = (ident: string, getReturnParams: () => object) => {
    return { ident, pane: 'bottom', isOpen: true, isOpenOrOpening: true, getReturnParams };
  };
  const entries = [
    createScreen('upload', () => ({ content: 'a'.repeat(size) })),
    createScreen('uploader', () => ({ content: 'a'.repeat(size) })),
    createScreen('station', () => ({ id: 'ad-LSZH' })),
  ];
  initCourse(() => entries as unknown as Plugin[]);
  const leave = () => {
    dispatchEvent(new Event('pagehide'));
    const { screens } = JSON.parse(sessionStorage.getItem('run')!) as LeftWay;
    return screens.map(({ ident }) => ident);
  };
  expect(leave()).toEqual(['upload', 'uploader', 'station']);
  // The screens read `size` only when asked for their params, so the next pagehide meets larger
  // files. Two of 1e6 characters were kept; two of 4e6 make 8 million, and both go so that the
  // station stays.
  size = 4e6;
  expect(leave()).toEqual(['station']);
});

test('a page that is left keeps the hour that was chosen, not that which a screen shows meanwhile', () => {
  const readTime = () => {
    dispatchEvent(new Event('pagehide'));
    return (JSON.parse(sessionStorage.getItem('run')!) as { time: number | null }).time;
  };
  const chosen = Date.now() + 3_600_000;
  store.set('timestamp', chosen);
  expect(readTime()).toBe(chosen);
  address.keepChoice({ time: null });
  expect(readTime()).toBeNull();
  // Null is itself recorded as a choice, so undefined ends the test.
  address.keepChoice({ time: undefined });
});

test.each([
  ['a reload leads to the address at which it was asked for', '', true],
  ['a link that starts the page anew leads nowhere else', '#/alerts', false],
])('%s, also where the map has written another since', (_, asked, isResumed) => {
  const place = location.pathname + location.search;
  history.replaceState(null, '', place + asked);
  // Fired while the requested address still stands; pagehide comes only after the map's has
  // replaced it.
  dispatchEvent(new Event('beforeunload'));
  history.replaceState(null, '', '#?47.000,8.000,7');
  address.init({});
  dispatchEvent(new Event('pagehide'));
  const isResumedAt = (hash: string) => {
    history.replaceState(null, '', place + hash);
    return takeRun() !== undefined;
  };
  // The first row expects true twice, so takeRun must not use up the record.
  expect([asked, '#?47.000,8.000,7', '#?48.000,8.000,7'].map(isResumedAt)).toEqual([isResumed, true, false]);
  history.replaceState(null, '', place);
  address.init({});
});

test('a reload may lead to the address that a busy page has replaced a moment before', () => {
  const place = location.pathname + location.search;
  history.replaceState(null, '', `${place}#?48.000,8.000,7`);
  address.init({});
  // Noted while the page's address is already the other one; the reload below arrives at this one.
  noteAddress('#?47.000,8.000,7');
  dispatchEvent(new Event('beforeunload'));
  dispatchEvent(new Event('pagehide'));
  history.replaceState(null, '', `${place}#?47.000,8.000,7`);
  expect(takeRun()).toBeDefined();
  history.replaceState(null, '', place);
  address.init({});
});

/*
 * Puts a recorder in place of the browser's `watchPosition`, so that a test decides when a fix or
 * a refusal comes, and reads the outcome from a real map and its marker. The tests share one map
 * and the module's state, so `stop` has to run after each of them.
 */
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest';
import { store } from '../../foundation/settings/store';
import * as map from '../../render/map/map';
import * as course from '../course';
import { rulerPx, start, stop } from './showMyPosition';

type Answer = Parameters<Geolocation['watchPosition']>;

const watches: Answer[] = [];
const find = (latitude: number, longitude: number) =>
  watches.at(-1)![0]({ coords: { latitude, longitude } } as GeolocationPosition);
const refuse = () => watches.at(-1)![1]!({ code: 1 } as GeolocationPositionError);
const readCenter = () => {
  const { lat, lng } = map.map.getCenter();
  return [Math.round(lat), Math.round(lng)];
};

beforeAll(() => {
  document.body.innerHTML =
    '<div id="map-container"><div id="tessera-map" style="position:absolute;width:256px;height:256px"></div></div>';
  course.init(() => []);
  // `push` returns the new length, which serves as the watch's id.
  vi.spyOn(navigator.geolocation, 'watchPosition').mockImplementation((...answer) => watches.push(answer));
  map.init();
});

afterEach(() => {
  stop();
  store.remove('gpsLocation');
});

afterAll(() => map.map.remove());

test('the ruler reaches as far as the device gets in ten minutes', () => {
  // 10 m/s make 6,000 m in 600 s; at 60 degrees and zoom 10 a pixel covers about 76.4 m, which
  // gives 78.5 and rounds to 78.
  expect(rulerPx(10, 60, 10)).toBe(78);
});

test.each([true, false])(
  'a position that was refused at first shows once it is allowed (once: %s)',
  (isOnce) => {
    start(isOnce);
    refuse();
    // After a continuous start the mode stays continuous, yet this call still has the map centred.
    start(true);
    find(50, 14);
    expect(document.querySelectorAll('.icon-my-position')).toHaveLength(1);
    expect(readCenter()).toEqual([50, 14]);
  },
);

test('a position that is found late leaves the map where the user has gone', () => {
  start(true);
  map.map.getContainer().dispatchEvent(new WheelEvent('wheel', { bubbles: true }));
  map.centerMap({ lat: 10, lon: 20 });
  find(50, 14);
  expect(readCenter()).toEqual([10, 20]);
});

/*
 * Checks to whom a click on the map is sent. Clicks go in through opener, and a hook on the
 * emitter collects whatever comes out in `heard`, which is emptied after each test. The list of
 * receivers lives in the module, so each test releases what it has registered.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { opener, register, release, singleclick } from './singleclick';

const heard: [string, ...unknown[]][] = [];
singleclick.listenAll((...event) => heard.push(event));

afterEach(() => void heard.splice(0));

const click = (target?: object) =>
  opener({
    containerPoint: { x: 120, y: 340 },
    latlng: { lat: 50.1, lng: 14.4 },
    originalEvent: { target } as unknown as Event,
  });

/**
 * Clicks without a target, so the receivers alone decide the event's name.
 */
const receiverOf = () => {
  click();
  return heard.at(-1)![0];
};

test('a click goes to the newest receiver of the highest priority, else to everybody', () => {
  click();
  expect(heard).toEqual([['click', { x: 120, y: 340, lat: 50.1, lon: 14.4, source: 'singleclick' }]]);
  register('cap-alerts', 'low');
  expect(receiverOf()).toBe('cap-alerts');
  register('detail', 'high');
  register('sounding', 'high');
  expect(receiverOf()).toBe('sounding');
  // The first one is still open and gets its clicks back.
  release('sounding', 'high');
  expect(receiverOf()).toBe('detail');
  // Releasing under the other priority changes nothing: 'detail' stays in the high list until the
  // next line.
  release('detail', 'low');
  release('detail', 'high');
  expect(receiverOf()).toBe('cap-alerts');
  release('cap-alerts', 'low');
  expect(receiverOf()).toBe('click');
});

// The check runs at each click, so a covered screen stays registered and needs no new call to get
// its turn.
test('a screen that others cover gets its clicks back with its place', () => {
  let isInSight = false;
  register('kovra-plugin-taps', 'high', () => isInSight);
  expect(receiverOf()).toBe('click');
  isInSight = true;
  expect(receiverOf()).toBe('kovra-plugin-taps');
  release('kovra-plugin-taps', 'high');
});

// The marker is looked for before the receivers, and the event carries the element itself instead
// of a position.
test('a click on a point of interest belongs to its layer, whoever is open', () => {
  register('detail', 'high');
  const marker = { dataset: { poi: 'metars' } };
  click({ closest: vi.fn(() => marker) });
  expect(heard).toEqual([['poi-metars', marker]]);
  release('detail', 'high');
});

// Whole turns are taken off or added: 185 - 360 = -175 and -190 + 360 = 170.
test.each([
  [185, -175],
  [-190, 170],
])('a click beyond the 180th meridian, at %d°, is one at %d°', (lng, lon) => {
  opener({ containerPoint: { x: 1, y: 2 }, latlng: { lat: -17, lng } });
  expect(heard).toEqual([['click', { x: 1, y: 2, lat: -17, lon, source: 'singleclick' }]]);
});

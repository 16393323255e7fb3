import { beforeAll, beforeEach, describe, expect, test, vi } from 'vitest';
import { broadcast } from '../foundation/events/broadcast';
import type { Plugin } from './plugin-classes/Plugin';
import { init } from './course';
import { isMapDue } from './leftScreens';
import { describeWay, followClosing, noteStep, resume, returnTo, type Step } from './wayBack';

const createScreen = (ident: string, options: object = {}) => ({
  ident,
  pane: 'bottom',
  isOpen: false,
  isOpenOrOpening: false,
  getReturnParams: () => undefined,
  getPluginUrl: () => '',
  load: () => Promise.resolve(true),
  ...options,
});

let entries: ReturnType<typeof createScreen>[] = [];
const markOpen = (ident: string) => {
  for (const entry of entries) if (entry.ident === ident) entry.isOpenOrOpening = true;
};
const listIdents = () => describeWay().screens.map(({ ident }) => ident);

const hearPress: ((event: object) => void)[] = [];
const touchMap = () => hearPress.forEach((hear) => hear({ target: { closest: () => ({}) } }));

beforeAll(() => {
  const addEventListener = (name: string, hear: () => void) => name === 'pointerdown' && hearPress.push(hear);
  vi.stubGlobal('document', { addEventListener, dispatchEvent: () => true });
  init(() => entries as unknown as Plugin[]);
  return () => vi.unstubAllGlobals();
});

test('screens come back in the order in which they came up, and what still loads after them', () => {
  const open = { isOpen: true, isOpenOrOpening: true };
  entries = [
    createScreen('detail', { isOpenOrOpening: true }),
    createScreen('menu', { ...open, pane: 'rhpane', openedAt: 3 }),
    createScreen('hurricanes', { ...open, pane: 'small-bottom-bottom', openedAt: 1 }),
    createScreen('distance', { ...open, pane: 'top', openedAt: 2 }),
  ];
  expect(listIdents()).toEqual(['hurricanes', 'distance', 'menu', 'detail']);
});

test('a page that is dropped again while its screens come back has lost none of them', async () => {
  let deliver = () => {};
  const load = () => new Promise<void>((done) => (deliver = done));
  entries = [createScreen('detail', { load }), createScreen('multimodel')];
  const listener = broadcast.on('rqstOpen', markOpen);
  const screens = entries.map(({ ident }) => ({ ident, scrolled: [] }));
  const resuming = resume({ screens, steps: [], turns: 0 });
  expect(listIdents()).toEqual(['detail', 'multimodel']);
  deliver();
  await resuming;
  expect(listIdents()).toEqual(['detail', 'multimodel']);
  broadcast.off(listener);
});

test('a screen that comes back leads the map only if it had not yet done so, or once it is asked for', async () => {
  entries = [createScreen('sounding'), createScreen('station')];
  const asked: unknown[] = [];
  const listener = broadcast.on('rqstOpen', (ident) => {
    asked.push([ident, isMapDue(ident)]);
    markOpen(ident);
  });
  const screens = [
    { ident: 'sounding', scrolled: [], isMapDue: false },
    { ident: 'station', scrolled: [], isMapDue: true },
  ];
  await resume({ screens, steps: [], turns: 0 });
  broadcast.emit('rqstOpen', 'sounding');
  expect(asked).toEqual([
    ['sounding', false],
    ['station', true],
    ['sounding', true],
  ]);
  broadcast.off(listener);
});

test('a screen that had made way for others stays behind them while they come back', async () => {
  entries = [
    createScreen('upload', { pane: undefined }),
    createScreen('favs', { pane: 'rhpane' }),
    createScreen('uploader', { pane: 'rhpane' }),
  ];
  const opened: string[] = [];
  const listener = broadcast.on('rqstOpen', (ident) => {
    opened.push(ident);
    markOpen(ident);
    followClosing();
  });
  const screens = ['upload', 'favs'].map((ident) => ({ ident, scrolled: [] }));
  const step = { ident: 'uploader', beside: [], scrolled: [] } as unknown as Step;
  await resume({ screens, steps: [step], turns: 0 });
  expect(opened).toEqual(['upload', 'favs']);
  broadcast.off(listener);
});

test('the map is free once nothing lies over it, or comes back there', async () => {
  const [settings, sky] = [createScreen('settings'), createScreen('sun-moon', { pane: 'embedded' })];
  entries = [settings, sky];
  const heard = vi.fn();
  const showSettings = (isOpen: boolean) => Object.assign(settings, { isOpen, isOpenOrOpening: isOpen });
  const listeners = [broadcast.on('mapFreed', heard), broadcast.on('rqstOpen', () => showSettings(true))];
  const countFreed = async () => {
    followClosing();
    await Promise.resolve();
    return heard.mock.calls.length;
  };
  const counts = [];
  sky.isOpenOrOpening = true;
  counts.push(await countFreed());
  sky.isOpenOrOpening = false;
  noteStep(showSettings(true) as unknown as Plugin, createScreen('favs') as unknown as Plugin, false);
  showSettings(false);
  counts.push(await countFreed());
  showSettings(false);
  counts.push(await countFreed());
  listeners.forEach((listener) => broadcast.off(listener));
  expect(counts).toEqual([0, 0, 1]);
});

test('a screen that fails to say how it is left keeps no other from opening, and comes back as it was opened', async () => {
  const complaint = vi.spyOn(console, 'error').mockImplementation(() => {});
  const getReturnParams = () => {
    throw new Error('A plugin from outside');
  };
  const plugin = createScreen('kovra-plugin-bad', { isOpen: true, getReturnParams, openParams: { id: 1 } });
  entries = [plugin, createScreen('favs')];
  const opened: unknown[] = [];
  const listener = broadcast.on('rqstOpen', (...request) => void opened.push(request));
  noteStep(plugin as unknown as Plugin, entries[1] as unknown as Plugin, false);
  followClosing();
  await Promise.resolve();
  expect(opened).toEqual([['kovra-plugin-bad', { id: 1 }]]);
  broadcast.off(listener);
  complaint.mockRestore();
});

describe('while the code of a screen that a former page has left stays away', () => {
  let deliver = () => {};
  let resuming = Promise.resolve();
  const opened: string[] = [];
  beforeEach(() => {
    const listener = broadcast.on('rqstOpen', (ident) => void opened.push(ident));
    const load = () => new Promise<void>((done) => (deliver = done));
    entries = [createScreen('detail', { load }), createScreen('multimodel')];
    const step = { ident: 'station', beside: [] } as unknown as Step;
    resuming = resume({ screens: entries.map(({ ident }) => ({ ident })), steps: [step], turns: 0 });
    opened.length = 0;
    return () => broadcast.off(listener);
  });

  test('whoever goes from one screen to another is led back', async () => {
    const settings = createScreen('settings', { isOpen: true });
    noteStep(settings as unknown as Plugin, createScreen('airport') as unknown as Plugin, false);
    followClosing();
    await Promise.resolve();
    expect(opened).toEqual(['settings']);
  });

  test('whoever closes it is rid of it, also if the page is dropped again', () => {
    expect(listIdents()).toEqual(['detail', 'multimodel']);
    Object.assign(entries[0]!, { closingRequested: true });
    expect(listIdents()).toEqual(['multimodel']);
  });

  test('whoever turns to the map stays there', async () => {
    touchMap();
    deliver();
    // Another screen may close at any moment of it.
    for (let moment = 0; moment < 10; moment += 1) {
      followClosing();
      await Promise.resolve();
    }
    await resuming;
    expect(opened).toEqual([]);
  });
});

test('whoever is led back to a list finds it searched, and whoever asks for it finds all of it', async () => {
  const opened: unknown[] = [];
  const listener = broadcast.on('rqstOpen', (ident, params) => {
    opened.push(params);
    markOpen(ident);
  });
  const requests = [followClosing, () => returnTo(entries[0] as unknown as Plugin, { message: 'Saved' })];
  for (const request of requests) {
    entries = [createScreen('alerts')];
    const step = { ident: 'alerts', params: { search: 'Zer' }, scrolled: [], userId: 0, path: '' };
    await resume({ screens: [], steps: [{ ...step, beside: [] }], turns: 0 });
    request();
    await Promise.resolve();
  }
  expect(opened).toEqual([{ search: 'Zer' }, { search: '', message: 'Saved' }]);
  broadcast.off(listener);
});

import { authParams, http, store, utils } from '@kovraCore';
import { flushSync, mount, unmount } from 'svelte';
import { expect, onTestFinished, test, vi } from 'vitest';
import { setFaults } from '../../../tests/support/sandboxUser';
import { overlayMenuItem } from '../../shared/map/overlay-list/index';
import { hurricanesCount, updateHurricanesCount } from './hurricanesCount';
import OverlayTile from './OverlayTile.svelte';

test('a tile stands for the layers that are part of it; a long tap pins it', () => {
  vi.useFakeTimers();
  store.set('overlay', 'wind');
  store.set('favOverlaysMobile', ['radar']);
  const tile = mount(OverlayTile, { target: document.body, props: { item: overlayMenuItem('drought40')! } });
  const button = document.querySelector('button')!;
  const press = (heldMs: number) => {
    button.dispatchEvent(new Event('touchstart'));
    vi.advanceTimersByTime(heldMs);
    button.dispatchEvent(new Event('touchend'));
    button.click();
    vi.advanceTimersByTime(200);
    flushSync();
  };

  expect(button.ariaPressed).toBe('false');
  store.set('overlay', 'drought100');
  flushSync();
  expect(button.ariaPressed).toBe('true');

  press(700);
  expect(store.get('favOverlaysMobile')).toEqual(['radar', 'drought40']);
  expect(store.get('overlay')).toBe('drought100');
  press(700);
  expect(store.get('favOverlaysMobile')).toEqual(['radar']);
  press(100);
  expect(store.get('overlay')).toBe('drought40');

  void unmount(tile);
  vi.useRealTimers();
});

test('a layer that takes long to come is marked at once, and no more when it was given up', async () => {
  store.set('overlay', 'wind');
  let settle!: { resolve: (ident: 'waves') => void; reject: () => void };
  store.defineProperty('overlay', 'asyncSet', () => {
    return new Promise<'waves'>((resolve, reject) => (settle = { resolve, reject }));
  });
  const tile = mount(OverlayTile, { target: document.body, props: { item: overlayMenuItem('waves')! } });
  onTestFinished(async () => {
    store.defineProperty('overlay', 'asyncSet', undefined);
    await unmount(tile);
  });
  flushSync();
  const button = document.querySelector('button')!;

  for (const [outcome, isPressed] of [
    ['reject', 'false'],
    ['resolve', 'true'],
  ] as const) {
    button.click();
    await vi.waitFor(() => expect(button.ariaPressed).toBe('true'));
    expect(store.get('overlay')).toBe('wind');
    const change = store.getChange('overlay')!;
    settle[outcome]('waves');
    await Promise.allSettled([change]);
    await vi.waitFor(() => expect(store.getChange('overlay')).toBeUndefined());
    await vi.waitFor(() => expect(button.ariaPressed).toBe(isPressed));
  }
});

test('the number of active storms stays while it is renewed, and goes when it is old and can not be', async () => {
  authParams.init();
  http.init();
  const target = document.body.appendChild(document.createElement('div'));
  const tile = mount(OverlayTile, { target, props: { item: overlayMenuItem('hurricanes')! } });
  vi.useFakeTimers({ toFake: ['Date'] });
  onTestFinished(async () => {
    vi.useRealTimers();
    await setFaults();
    await unmount(tile);
    target.remove();
  });
  await updateHurricanesCount();
  flushSync();
  expect(target.textContent).toMatch(/\d+ active/);
  const counts = new Set<number | undefined>();
  onTestFinished(hurricanesCount.subscribe((count) => counts.add(count)));
  vi.setSystemTime(Date.now() + utils.tsHour);
  await updateHurricanesCount();
  expect([...counts]).not.toContain(undefined);

  await setFaults({ fault: 503 });
  for (const [minutes, isShown] of [
    [15, true],
    [15, false],
  ] as const) {
    vi.setSystemTime(Date.now() + minutes * utils.tsMinute);
    await updateHurricanesCount();
    flushSync();
    expect(/\d+ active/.test(target.textContent)).toBe(isShown);
  }
});

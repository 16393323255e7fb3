/*
 * Checks which addresses count as the web site itself, and what a tap on a promotion does. The
 * card gets its content as HTML, and the second test records the windows it opens and the events
 * it sends.
 */
import { broadcast } from '@kovraCore';
import { flushSync, mount, unmount } from 'svelte';
import { expect, onTestFinished, test, vi } from 'vitest';
import { findSitePath } from '../shared/ui/outside-link/index';
import PromoCard from './PromoCard.svelte';

test.each([
  ['http://WWW.Kovra.example/favs?x', '/favs?x'],
  ['https://kovra.example', '/'],
  ['https://kovra.example.evil.example/favs', undefined],
  ['https://kovra.example@evil.example/', undefined],
])('%s is on the web site at %s', (address, path) => {
  expect(findSitePath(address, 'https://www.kovra.example')).toBe(path);
});

// An action in `data-do` takes the place of the link, so the third row opens no window. Inline
// handlers, script addresses and the `bcast` action have no effect beyond closing.
test.each([
  ['<p>Go</p>', 'https://other.example/', [['https://other.example/', '_blank', 'noopener']], ['rqstClose']],
  ['<p onclick="open(1)">Go</p>', 'javascript:open(2)', [], ['rqstClose']],
  ['<p data-do="rqstOpen,favs">Go</p>', 'https://other.example/', [], ['rqstOpen']],
  ['<p data-do="bcast,reloadMobileApp">Go</p>', undefined, [], ['rqstClose']],
])('a tap on %s with the target %s', (content, targetUrl, windows, events) => {
  const open = vi.spyOn(window, 'open').mockReturnValue(null);
  const card = mount(PromoCard, { target: document.body });
  const heard: string[] = [];
  // `reloadMobileApp` is listened for so that the last row would show it if it were sent.
  const listeners = (['rqstOpen', 'rqstClose', 'reloadMobileApp'] as const).map((name) =>
    broadcast.on(name, () => heard.push(name)),
  );
  onTestFinished(async () => {
    open.mockRestore();
    // The broadcast is shared, so listeners left on it would also hear later tests.
    listeners.forEach((listener) => broadcast.off(listener));
    await unmount(card);
  });
  card.onopen({ typeOfPromo: 'featured', data: { id: 1, content, targetUrl } });
  flushSync();
  // The tap lands on the paragraph inside and reaches the card by bubbling.
  document.querySelector<HTMLElement>('.promo p')!.click();
  expect([open.mock.calls, heard]).toEqual([windows, events]);
});

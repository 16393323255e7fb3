/*
 * Checks the addresses handed to the networks, the embed page of a webcam, and what the sheet does
 * when copying works or fails. The core's `location` is imported as `address`, which leaves
 * `location` to the browser's own.
 */
import { location as address, utils } from '@kovraCore';
import { flushSync, mount, unmount } from 'svelte';
import { expect, test, vi } from 'vitest';
import { findEmbedPage, listNetworks } from './shareLinks';
import ShareSheet from './ShareSheet.svelte';

test('every network gets the whole address, whatever signs it holds', () => {
  const address = 'https://kovra.example/station/a b&via=x+y#z?temp,50.000,14.000,5,i:pressure';
  // `URL` decodes each value once, so the result equals the input only if every special sign was
  // escaped. Facebook takes the address as `href`, the others as `url`.
  const received = listNetworks(address).map(({ url }) => {
    const { searchParams } = new URL(url, location.href);
    return searchParams.get('href') ?? searchParams.get('url');
  });
  expect(received).toEqual([address, address, address]);
});

// The id passes through a number, so 0417 becomes 417; without digits there is no page.
test.each([
  ['/webcams/0417?50,14,5', '/config/webcam/417'],
  ['/webcams?50,14,5', undefined],
  ['/webcams/add', undefined],
  ['/50.000/14.000', undefined],
])('%s has the embed page %s', (path, page) => {
  expect(findEmbedPage(`https://kovra.example${path}`)?.replace(/.*(?=\/config)/, '')).toBe(page);
});

test('whoever copies the address by keys goes on from the same button', () => {
  const button = document.body.appendChild(document.createElement('button'));
  button.focus();
  utils.copy2clipboard('https://kovra.example');
  expect(document.activeElement).toBe(button);
  button.remove();
});

test.each([true, false])(
  'the sheet says that the address is copied, or shows it for copying by hand: %s',
  async (isAllowed) => {
    // The browser's copy command is replaced for one call, to succeed or fail as the row says.
    vi.spyOn(document, 'execCommand').mockReturnValueOnce(isAllowed);
    document.body.innerHTML = '<div data-plugin="plugins"></div>';
    const sheet = mount(ShareSheet, { target: document.body });
    sheet.onopen();
    // The map moves on beside it.
    address.setSearch('50.0,14.0,7');
    document.querySelector<HTMLElement>('.sheet button')!.click();
    flushSync();
    expect(Boolean(document.querySelector('.copied span'))).toBe(isAllowed);
    // The message must hold the address as it is at the click, not at the opening.
    const isShown = () =>
      Boolean(document.querySelector('.top-message')?.textContent?.includes('?50.0,14.0,7'));
    await expect.poll(isShown).toBe(!isAllowed);
    await unmount(sheet);
  },
);

import { store } from '@kovraCore';
import { mount, unmount } from 'svelte';
import { expect, onTestFinished, test } from 'vitest';
import { page } from 'vitest/browser';
import { Avatar } from './index';

test('a picture that does not come leaves no long name in its place', async () => {
  const username = 'a-name-as-long-as-they-get';
  store.set('user', { id: 1, username, avatar: 'data:image/png;base64,none' } as never);
  const avatar = mount(Avatar, { target: document.body });
  onTestFinished(async () => {
    store.remove('user');
    await unmount(avatar);
  });
  const face = page.getByRole('img', { name: username });
  await expect.element(face).toHaveAttribute('data-icon');
  const { width, height } = face.element().getBoundingClientRect();
  expect(width).toBe(height);

  // The user has chosen another one on the account's page.
  const picture = `data:image/svg+xml,${encodeURIComponent('<svg xmlns="http://www.w3.org/2000/svg"/>')}`;
  store.set('user', { id: 1, username, avatar: picture } as never);
  await expect.element(face).toHaveAttribute('src', picture);
});

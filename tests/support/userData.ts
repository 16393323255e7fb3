import { inject } from 'vitest';
import type { TestUser } from './signIn';

/** Asks the data node in the user's name; with `data`, posts it. */
export async function askDataNode<Answer>(
  { token }: TestUser,
  path: string,
  data?: object,
  appUrl = inject('appUrl'),
): Promise<Answer> {
  const url = `${appUrl}/sandbox/data-node${path}${path.includes('?') ? '&' : '?'}token2=${token}`;
  const answer = await fetch(url, data && { method: 'POST', body: JSON.stringify(data) });
  if (!answer.ok) throw new Error(`${path}: ${await answer.text()}`);
  return (answer.status === 204 ? [] : await answer.json()) as Answer;
}

/** What the account has, whatever the device shows. */
export async function readCollection(
  user: TestUser,
  name: 'favs' | 'alerts',
): Promise<Record<string, unknown>[]> {
  const items = await askDataNode<{ value: Record<string, unknown> }[]>(user, `/users/v1/data/${name}`);
  return items.map(({ value }) => value);
}

import * as http from '../network/http';
import type { HttpOptions } from '../network/http';

const pathOf = (id: string) => `/notif/v1/locations/${id}`;

/** The record by which the servers know where a phone wants to be warned. */
export async function getLocationEntity<Entity = unknown>(id: string): Promise<Entity> {
  return (await http.get<Entity>(pathOf(id), { cache: false })).data;
}

export async function upsertLocationEntity<Entity = unknown>(
  id: string,
  data: object,
  options?: HttpOptions,
): Promise<Entity> {
  return (await http.patch<Entity>(pathOf(id), { ...options, data })).data;
}

export async function sendTestNotification(id: string): Promise<void> {
  await http.get(`${pathOf(id)}/testNotification`, { cache: false });
}

/*
 * Stores what an account syncs between its devices: named collections of records, settings and the
 * devices themselves, all held on the account object. Collections and settings each carry a change
 * time; a client sends the newest one it knows and gets 204 if nothing is newer, or else
 * everything, not just the changes. Every write to them must therefore move that time forward.
 * Collections are made on first use, by a read as well as by a write.
 */
import { randomUUID } from 'node:crypto';
import type { Collection } from '../../../users/accounts';
import { RequestError, type Role, type SandboxRequest } from '../../../server/routes';
import { listSampleItems } from '../../../users/sampleCollections';
import { findAlertTimes } from '../../../stations/findAlertTimes';

const collectionNames = new Set(['favs', 'alerts', 'notams', 'promos', 'colors', 'plugins']);

/** Settings, collections and devices of the user who is signed in. */
export const users: Role = ({ now, accounts, organizations }) => {
  // The name is checked before the account, so an unknown collection gives 404 even without a
  // sign-in. Routes whose path has no `:collection` pass the name themselves.
  function findCollection(request: SandboxRequest, name = request.params.collection!): Collection {
    if (!collectionNames.has(name)) throw new RequestError(404, `There is no collection "${name}"`);
    const account = accounts.requireAccount(request);
    const known = account.collections.get(name);
    if (known) return known;
    // A collection that stays empty keeps the time 0, so a first request without `storeTs` gets
    // 204.
    const collection: Collection = { items: new Map(), changedAt: 0 };
    // Samples go only to accounts that have an organization at this moment. The collection is then
    // kept, so they are not added later, nor do they return after being deleted.
    const samples = organizations.list(account).length ? listSampleItems(name, now()) : [];
    // Devices list a collection in the order of its ids.
    for (const [index, sample] of samples.entries()) store(collection, `sample-${index}`, sample);
    account.collections.set(name, collection);
    return collection;
  }

  function readRecord(request: SandboxRequest): Record<string, unknown> {
    const record = request.json<unknown>();
    // `typeof` says "object" for `null` and for arrays too, hence the two further tests.
    if (typeof record !== 'object' || record === null || Array.isArray(record)) {
      throw new RequestError(400, 'Expected a record');
    }
    return record as Record<string, unknown>;
  }

  /** Change times never repeat, so that a client that asks from the newest one on misses nothing. */
  const nextChange = (collection: Collection) =>
    (collection.changedAt = Math.max(now(), collection.changedAt + 1));

  // Adds or replaces. The key wins over a different `id` in the record, but a numeric 7 under the
  // key "7" is left a number.
  function store(collection: Collection, id: string, record: Record<string, unknown>) {
    // The record's own `id` is the key; a client may write it as a number.
    const value = String(record.id) === id ? record : { ...record, id };
    // The item and the collection get the same time. If `changedAt` is 1000 and the clock still
    // says 1000, this one gets 1001.
    const item = { id, value, updated: nextChange(collection) };
    collection.items.set(id, item);
    return item;
  }

  return {
    'GET /users/v1/data/:collection': (request) => {
      const { items, changedAt } = findCollection(request);
      // A `storeTs` that is no number compares as false, so such a client gets the whole
      // collection.
      const isKnown = changedAt <= Number(request.query.get('storeTs') ?? 0);
      return isKnown ? { status: 204 } : { body: [...items.values()] };
    },
    'POST /users/v1/data/:collection': (request) => {
      const collection = findCollection(request);
      const { id, value } = store(collection, randomUUID(), readRecord(request));
      return { status: 201, body: { id, value } };
    },
    'PUT /users/v1/data/:collection/:key': (request) => {
      const { id, value } = store(findCollection(request), request.params.key!, readRecord(request));
      return { body: { id, value } };
    },
    'DELETE /users/v1/data/:collection/:key': (request) => {
      const collection = findCollection(request);
      if (!collection.items.delete(request.params.key!)) throw new RequestError(404, 'There is no such item');
      // A deleted item leaves nothing behind that carries a time. Without this step other devices
      // would get 204 and keep showing it.
      nextChange(collection);
      return { status: 204 };
    },

    'GET /users/settings': (request) => {
      const { data, storeTs } = accounts.requireAccount(request).settings;
      const isKnown = storeTs <= Number(request.query.get('storeTs') ?? 0);
      return isKnown ? { status: 204 } : { body: { version: 4, data, storeTs } };
    },
    'POST /users/settings': (request) => {
      const { settings } = accounts.requireAccount(request);
      const { data, storeTs } = request.json<{ data?: Record<string, unknown>; storeTs?: number }>();
      if (typeof data !== 'object' || data === null || typeof storeTs !== 'number') {
        throw new RequestError(400, 'Expected "data" and "storeTs"');
      }
      // Merges setting by setting, so two devices that changed different settings offline both
      // keep their change.
      for (const [name, value] of Object.entries(data)) {
        // The `_ts` entries are read along with the setting they belong to; names without the
        // prefix are ignored.
        if (!name.startsWith('settings_') || name.endsWith('_ts')) continue;
        const time = Number(data[`${name}_ts`] ?? 0);
        // The later change wins and a tie goes to the incoming one: with 200 stored, 150 is
        // skipped and 200 overwrites. A missing time counts as 0.
        if (time < Number(settings.data[`${name}_ts`] ?? 0)) continue;
        settings.data[name] = value;
        settings.data[`${name}_ts`] = time;
      }
      // The account's own time: a change made long ago on a phone without a network is news to the others.
      settings.storeTs = Math.max(now(), settings.storeTs + 1);
      return { status: 204 };
    },

    'GET /users/v3/devices': (request) => ({
      body: [...accounts.requireAccount(request).devices.values()],
    }),
    'PUT /users/v3/devices/:deviceID': (request) => {
      accounts.requireAccount(request).devices.set(request.params.deviceID!, readRecord(request));
      return { status: 204 };
    },

    'GET /users/v4/alerts/:id/timestamps': (request) => {
      // Opening the collection this way also creates it, so sample alerts are found even before
      // the first listing.
      const alert = findCollection(request, 'alerts').items.get(request.params.id!);
      if (!alert) throw new RequestError(404, 'There is no such alert');
      return { body: { timestamps: findAlertTimes(alert.value, now()) } };
    },
  };
};

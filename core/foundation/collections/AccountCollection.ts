import { getHttpErrStatus } from '../network/errors';
import * as http from '../network/http';
import { shapeOf } from '../network/shape';

export interface CloudItem<Value> {
  id: string;
  value: Value;
  /** When it was last changed, by the account's clock. */
  updated: number;
}

/** What a device's store notes for itself stands under keys with this beginning. */
const ownPrefix = '__';

export const isOwnKey = (key: IDBValidKey): boolean => String(key).startsWith(ownPrefix);

type SentItem<Value> = Partial<Record<keyof CloudItem<Value>, unknown>> | null | undefined;

const isItem = <Value>(item: SentItem<Value>) =>
  ['string', 'number'].includes(typeof item?.id) &&
  !isOwnKey(item!.id as string | number) &&
  typeof item!.value === 'object' &&
  item!.value !== null;

/** Other clients may write an id as a number, or leave it to the key alone. */
function readItem<Value>({ id, value, updated }: NonNullable<SentItem<Value>>): CloudItem<Value> {
  const key = String(id);
  return { id: key, value: { ...(value as Value), id: key }, updated: Number(updated) || 0 };
}

/** One of the signed-in user's collections on the account. */
export class AccountCollection<Value extends object> {
  constructor(private readonly endpoint: string) {}

  /** All items, or null when nothing has changed since `storeTs`. */
  async fetch(storeTs: number): Promise<CloudItem<Value>[] | null> {
    const { status, data } = await http.get<unknown>(this.endpoint, { qs: { storeTs }, cache: 'no-store' });
    if (status === 204 || status === 304) return null;
    const items = Array.isArray(data) ? (data as SentItem<Value>[]).filter(isItem) : [];
    // A broken item costs only itself.
    if (!items.length && !(Array.isArray(data) && !data.length))
      throw new Error(`IDB: expected a list of items from ${this.endpoint}`);
    return items.map((item) => readItem<Value>(item!));
  }

  async create(data: object): Promise<CloudItem<Value>> {
    const shape = shapeOf<CloudItem<Value>>(isItem);
    return readItem((await http.post(this.endpoint, { data, shape, outlastsPage: true })).data);
  }

  /** Ends with its page: an older value that came late would replace a newer one. */
  async put(key: IDBValidKey, data: Value | number): Promise<void> {
    await http.put(this.addressOf(key), { data });
  }

  /** What the account does not have counts as removed. */
  async remove(key: IDBValidKey): Promise<void> {
    try {
      await http.del(this.addressOf(key), { outlastsPage: true });
    } catch (error) {
      if (getHttpErrStatus(error) !== 404) throw error;
    }
  }

  private addressOf(key: IDBValidKey): string {
    return `${this.endpoint}/${encodeURIComponent(String(key))}`;
  }
}

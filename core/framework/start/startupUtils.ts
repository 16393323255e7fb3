import { broadcast } from '../../foundation/events/broadcast';
import * as fetch from '../../foundation/network/fetch';
import type { HttpAnswer } from '../../foundation/network/http';
import { version } from '../../foundation/page/rootScope';
import { store } from '../../foundation/settings/store';
import type { LatLon } from '../../foundation/settings/StoreValues';
import { isLoggedInPromise } from '../../foundation/user/user';
import { findOne } from '../../foundation/user/userFavs';
import { tsDay, tsHour } from '../../foundation/utils';
import { openUnasked } from '../openUnasked';
import { plugins } from '../plugins';
import {
  hideStartupElements,
  mayInterrupt,
  mayOpenCard,
  openCard,
  shouldHideStartupElements,
} from './greeting';
import { getCounter, hitCounter, shouldDisplayPromo } from './promo';

export { loadPatch } from './startupPatch';

export interface Article {
  id: string;
  importance: string;
  content: string;
}

type ArticleRequest = Promise<HttpAnswer<Article | null>>;

/** Tells of a new major version once phones have had a month to update by themselves. */
export async function openObsoleteApp(): Promise<boolean> {
  const { data } = await fetch.getLatestJson<{ majorVersion: number; releasedAt?: string } | null>();
  if (!data || !mayOpenCard()) return false;
  const isNewer = data.majorVersion > parseInt(version, 10);
  const ageMs = data.releasedAt ? Date.now() - new Date(data.releasedAt).getTime() : 0;
  // Without a date nobody knows whether they have had it.
  if (!isNewer || !(ageMs > 30 * tsDay)) return false;
  openCard('startup-promos', { typeOfPromo: 'obsoleteApp' });
  return true;
}

export async function openWhatsNewArticle(request: ArticleRequest): Promise<boolean> {
  const { data } = await request;
  if (!data || data.importance !== 'whatsNew' || store.get('sessionCounter') <= 2) return false;
  const id = `autoOpenArticle-${data.id}`;
  if (!(await shouldDisplayPromo({ id, counter: 1 })) || !mayInterrupt()) return false;
  // Its code may be long on its way. Whoever turns to something meanwhile gets the article at the next start.
  await plugins.articles.load();
  if (!mayInterrupt()) return false;
  hideStartupElements();
  broadcast.emit('rqstOpen', 'articles', { id: data.id, autoOpened: true });
  await hitCounter(id);
  return true;
}

export async function openLiveAlert(
  coords: LatLon,
  request: Promise<HttpAnswer<{ alerts?: unknown[] } | null>>,
): Promise<boolean> {
  const alerts = (await request).data?.alerts;
  if (shouldHideStartupElements() || !alerts?.length) return false;
  openCard('startup-live-alerts', { alerts, coords });
  return true;
}

export async function openArticle(request: ArticleRequest): Promise<boolean> {
  const { data } = await request;
  if (!data) return false;
  const id = `article-${data.id}`;
  const { ts } = await getCounter(id);
  if (!(await shouldDisplayPromo({ id, counter: 3 })) || !mayOpenCard()) return false;
  openCard('startup-articles', { data }, () => {
    if (Date.now() - ts > tsHour) void hitCounter(id);
  });
  return true;
}

export async function openPromo(request: ArticleRequest): Promise<boolean> {
  const { data, status } = await request;
  if (status !== 200 || !data?.content?.trim()) return false;
  const id = `featuredPromo-${data.id}`;
  if (!(await shouldDisplayPromo({ id, counter: 200, delay: 3 * tsDay })) || !mayOpenCard()) return false;
  openCard('startup-promos', { data, typeOfPromo: 'featured' }, () => void hitCounter(id));
  return true;
}

let pinListener = 0;

/** The forecasts of the favourites that the user has pinned to the start. */
export async function openPin2Hp(): Promise<void> {
  if (!(await isLoggedInPromise())) return;
  const findPinned = () => findOne(({ pin2homepage }) => Number(pin2homepage) > 0);
  let pinned = await findPinned();
  if (!pinned) {
    // The account's favourites may still be on their way to this device. Only the latest start screen waits for them.
    broadcast.off(pinListener);
    await new Promise<void>((resolve) => (pinListener = broadcast.once('favChanged', resolve)));
    pinned = await findPinned();
  }
  if (pinned && !shouldHideStartupElements()) void openUnasked('startup-pin2hp');
}

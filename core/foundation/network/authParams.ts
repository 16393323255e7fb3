import { getDeviceID } from '../host/device';
import { version } from '../page/rootScope';
import { servers } from './servers';
import { store } from '../settings/store';
import { addQs, qs, toWebAddress } from '../utils';

const imageServers = ['weatherImages', 'radar', 'satellite'] as const;

let authText = '';
let sessionCount: number;
let requestCount = 0;

function buildAuthText(pr: 0 | 1): string {
  const token2 = store.get('userToken') || 'pending';
  return qs({ pr, sc: sessionCount, token2, uid: getDeviceID(), v: version });
}

/** Compares origin and folder, not the text: `https://server.example.other` is not `https://server.example`. */
export function isOnServer(url: string, role: keyof typeof servers): boolean {
  const address = toWebAddress(url);
  if (!address) return false;
  const server = new URL(servers[role]);
  const { origin, pathname } = new URL(address);
  return origin === server.origin && pathname.startsWith(server.pathname.replace(/\/*$/, '/'));
}

/** Tells a back-end server who asks; `poc` numbers the requests of this run. */
export function addAuthParams(url: string): string {
  requestCount += 1;
  return addQs(addQs(url, authText), `poc=${requestCount}`);
}

/** The same without a number for the image servers; any other address stays as it is. */
export function addTileAuthParams(url: string): string {
  return imageServers.some((role) => isOnServer(url, role)) ? addQs(url, authText) : url;
}

/** Comes after `sessionTracking`, so that the count holds this start. */
export function init(): void {
  sessionCount = Number(store.get('sessionCounter'));
  authText = buildAuthText(1);
  store.on('userToken', () => (authText = buildAuthText(0)));
}

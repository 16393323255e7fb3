import { isOnServer } from '../network/authParams';
import { getDeviceID } from '../host/device';
import { hostSettings } from '../host/hostSettings';
import * as http from '../network/http';
import { device, platform } from '../page/rootScope';
import { qs } from '../utils';

const code = platform === 'ios' ? 10 : 7;
/** A link may be longer than servers take: they would refuse the question for the account, too. */
const longestAddress = 2000;

let startedAt = 0;
let staticQuery = '';
let isFirstHit = true;
let lastHitAt: number | null = null;
let hiddenAt: number | null = null;

function noteHidden(): void {
  hiddenAt = Date.now();
}

/** Time in the background is no time of use. */
function noteShown(): void {
  if (hiddenAt !== null && lastHitAt !== null) lastHitAt += Math.max(0, Date.now() - hiddenAt);
  hiddenAt = null;
}

/** The parameters of a page hit; each call counts as one. */
export function getRuzevorRequestParams(path: string): { code: number; reqQs: string } {
  const now = Date.now();
  const parts = [
    `dp=${path}`,
    `dl=${encodeURIComponent(location.href.slice(0, longestAddress))}`,
    staticQuery,
    `fv=${isFirstHit}`,
    `ss=${isFirstHit}`,
    `dt=${startedAt}`,
  ];
  if (isFirstHit) {
    const { referrer } = document;
    if (!isOnServer(referrer, 'webSite')) parts.push(`dr=${encodeURIComponent(referrer)}`);
    isFirstHit = false;
    lastHitAt = now;
  }
  parts.push(`et=${now - (lastHitAt ?? now)}`);
  lastHitAt = now;
  return { code, reqQs: parts.join('&') };
}

/** Reports a page whatever the consent says: `log` asks for that. */
export function pageview(path: string): void {
  const { reqQs } = getRuzevorRequestParams(path);
  // A lost hit is no loss to the user.
  http.head(`/ruzevor/ga/${code}?${reqQs}`, { cache: false, priority: 'low' }).catch(() => {});
}

export function init(): void {
  startedAt = Date.now();
  const run = `${startedAt.toString(32)}${Math.random().toString(16)}`.replaceAll('.', '');
  const query = qs({
    an: 'Kovra',
    cid: getDeviceID(),
    dd: device,
    sr: `${screen.width}x${screen.height}`,
    uh: run,
    ul: navigator.languages?.[0] ?? 'en',
  });
  staticQuery = `${query}&aid=${hostSettings.appIdPrefix}${platform}`;
  addEventListener('blur', noteHidden);
  addEventListener('pagehide', noteHidden);
  addEventListener('focus', noteShown);
  addEventListener('pageshow', noteShown);
  document.addEventListener('visibilitychange', () => (document.hidden ? noteHidden() : noteShown()));
}

/*
 * Drives the usage log against the list of hits that the server returns, from page visits and map
 * changes to the consent that lets them through, and then checks how long an answer to the consent
 * question holds. The modules are started once and keep their state, so the two tests of the usage
 * log build on each other: the second needs the agreement that the first one gave. Hits leave
 * after a delay, hence the polling.
 */
import { beforeAll, describe, expect, test } from 'vitest';
import * as authParams from '../network/authParams';
import { broadcast } from '../events/broadcast';
import * as ga from './ga';
import * as http from '../network/http';
import { logIdb } from '../collections/idbInstances';
import * as log from './log';
import { version } from '../page/rootScope';
import { store } from '../settings/store';
import * as userConsent from '../user/userConsent';
import { tsDay, wait } from '../utils';

interface Hit {
  dp: string;
  fv: string;
  et: string;
  uh: string;
}

/**
 * The `uh` that `ga.init` made for this start; it tells this run's hits from others in the
 * server's list.
 */
let run: string | null;

async function readPages(): Promise<string[]> {
  const { data } = await http.get<Hit[]>('/ruzevor/ga', { cache: false });
  return data
    .filter(({ uh }) => uh === run)
    .map(({ dp }) => dp)
    .sort();
}

beforeAll(async () => {
  localStorage.clear();
  await logIdb.removeAll();
  authParams.init();
  http.init();
  ga.init();
  log.init();
  // Must follow `ga.init`, which puts `uh` into the query. These parameters are not sent, but
  // asking for them uses up the first hit, so later ones carry `fv=false`.
  run = new URLSearchParams(ga.getRuzevorRequestParams('first').reqQs).get('uh');
});

describe('the usage log', () => {
  test('waits for the consent and then tells each page, counted once', async () => {
    log.logPage('plugin', 'menu');
    log.logPage('plugin', 'consent');
    await expect.poll(readPages).toEqual(['plugin/consent']);

    userConsent.setExplicitConsent(true);
    // The consent page went out while the answer was pending and goes again with the noted pages,
    // so it is there twice, though the database counts it once.
    const pages = ['plugin/consent', 'plugin/consent', 'plugin/menu', `version/${version}`];
    await expect.poll(readPages).toEqual(pages);
    expect([await logIdb.get('plugin/menu'), await logIdb.get('plugin/consent')]).toEqual([1, 1]);
  });

  test('tells a change of the map once, and nothing after a refusal', async () => {
    const before = await readPages();
    // The second `rain` equals the last logged value of the overlay and is dropped: three changes
    // make two hits.
    for (const overlay of ['rain', 'rain', 'temp'] as const) {
      broadcast.emit('paramsChanged', { overlay } as never, 'overlay');
    }
    log.logEvent('share', 'link');
    const pages = [...before, 'events/share/link', 'overlay/rain', 'overlay/temp'].sort();
    await expect.poll(readPages).toEqual(pages);
    expect(await logIdb.get('events/share/link')).toBeNull();

    userConsent.setExplicitConsent(false);
    log.logPage('plugin', 'settings');
    // Outlasts the 100 ms that a send waits first; the absence of a hit cannot be polled for.
    await wait(500);
    expect(await readPages()).toEqual(pages);
  });
});

test('a long link leaves the request for the account short enough for servers', () => {
  // 16 characters repeated 10,000 times make 160,000. The address is cut to 2000 before it is
  // encoded, and as each comma and semicolon then takes three characters, about 2500 remain.
  location.hash = `/route-planner/${'50.1234,14.1234;'.repeat(10_000)}`;
  expect(ga.getRuzevorRequestParams('account/info').reqQs.length).toBeLessThan(4000);
  location.hash = '';
});

describe('the consent', () => {
  const answer = (analytics: boolean, explicit: boolean, days: number) => ({
    version: '2023/11',
    timestamp: Date.now() - days * tsDay,
    analytics,
    explicit,
  });

  // The refusals of 89 and 91 days lie on either side of the limit; an explicit agreement outlasts
  // both.
  test.each([
    ['a refusal of 91 days ago expires', answer(false, true, 91), false],
    ['a refusal of 89 days ago stays', answer(false, true, 89), true],
    ['an agreement of 200 days ago stays', answer(true, true, 200), true],
    ['what the user was never asked expires', answer(true, false, 1), false],
  ])('%s where it is required', (_, consent, stays) => {
    store.set('consent', consent);
    userConsent.checkConsent({ requiresCookieConsent: true });
    expect(Boolean(store.get('consent'))).toBe(stays);
    expect(store.get('analyticsConsentRequired')).toBe(true);
  });

  test('is taken for granted only where it is not required and nobody refused', () => {
    store.remove('consent');
    userConsent.checkConsent({});
    expect(store.get('consent')).toMatchObject({ analytics: true, explicit: false });
    userConsent.setExplicitConsent(false);
    userConsent.checkConsent(null);
    expect(store.get('consent')).toMatchObject({ analytics: false, explicit: true });

    // Somebody signed out has refused where it is required, and travels.
    store.remove('consent');
    store.set('consentStep1Rejected', true);
    userConsent.checkConsent({});
    expect(store.get('consent')).toBeNull();
    store.remove('consentStep1Rejected');
  });
});

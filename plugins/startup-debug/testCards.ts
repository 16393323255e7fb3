/*
 * Fixed sample alerts, an article and a promotion, built once when the module loads. The links
 * take their host from `servers`, so they follow the configured web site.
 */
import { rootScope, servers } from '@kovraCore';

/**
 * Months count from zero in `Date.UTC`, so 5 means June.
 */
const updated = Date.UTC(2026, 5, 1, 12);

export const testAlerts = [
  {
    type: 'rain',
    title: '\u{1F327}\uFE0F Heavy Rain',
    body: 'Heavy rain likely to start in the next hour',
    updated,
  },
  {
    type: 'storm',
    title: '⚡ Storm Alert',
    body: 'A storm is close to you',
    distanceKm: 0,
    angleDeg: 281,
    lat: 46.95,
    lon: 7.45,
    updated,
  },
];

/**
 * Here `updated` is an ISO string, while the alerts carry the same moment as a number of
 * milliseconds.
 */
export const testArticle = {
  id: 1,
  author: {
    username: 'Kovra',
    userslug: 'kovra',
    reputation: 1,
    profile: servers.webSite,
    avatar: `${servers.webSite}/img/avatar.jpg`,
  },
  coverPhoto: { src: `${servers.webSite}/img/menu3/hurricanes.jpg`, useCustom: true },
  slug: 'a-test-article',
  importance: 'normal',
  subtitle: null,
  title: 'A test article, with a title long enough to need a second line',
  updated: new Date(updated).toISOString(),
  ranking: 1,
};

/**
 * The text is chosen at import: a later change of `rootScope.isMobile` does not alter it.
 */
export const testPromotion = {
  id: 'dummyPromo',
  type: 'html',
  content: rootScope.isMobile
    ? '<h3>A test promotion</h3><p>Tap it to see the plugins.</p>'
    : '<h3>A test promotion</h3><p>Larger screens have room for more words. It leads to the gallery of plugins.</p>',
  targetUrl: `${servers.webSite}/plugins`,
};

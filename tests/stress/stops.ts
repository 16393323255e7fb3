/*
 * Builds the list of places where a visit can begin, and pairs of like places, each with a former
 * and a latest one. Plain tables of addresses, overlays and kinds of points are mapped to stops,
 * while screens without an address carry an ident and parameters instead. All of it is computed
 * once, when the module loads, so the tables and helpers must stay above the lists that use them.
 */
import type { PluginIdent } from '@kovraCore';
import { markup, plantedFiles } from './plantedMarkup';

/** Where a visit begins: a link, a screen that has none, or what the map shows. */
export interface Stop {
  name: string;
  /**
   * May stand together with open, as it does for the two startup screens.
   */
  link?: string;
  open?: [ident: PluginIdent, params?: object];
  overlay?: string;
  pois?: string;
  leadsNowhere?: boolean;
  only?: 'touch' | 'desktop';
}

/**
 * The same point as in the text below, here as numbers for the parameters of screens. Change both
 * together, or links and screens will show different places.
 */
const place = { lat: 46.948, lon: 7.447 };
const at = '46.948/7.447';

// prettier-ignore
const links = [
  `/${at}`, `/${at}/meteogram`, `/${at}/airgram`, `/${at}/airq`, '/45.000/-20.000/waves', `/multimodel/${at}`,
  `/sounding/${at}`, '/radiosonde/radiosonde-111822', '/station/ad-LSZH', '/station/wmo-110393/compare',
  '/station/airq-100394', '/airport/ENGM', '/airport/KJFK', '/webcams', '/webcams/94891', '/hurricanes',
  `/cap-alert/${at}`, '/avalanche-bulletin/ALP-30', '/route-planner/vfr/47.6,7.6;45.5,9.2',
  '/route-planner/boat/50,-6;38.5,-28', '/route-planner/ifr/-15,20;5,25', '/upload/sample-hike', '/uploader',
  '/favs', '/alerts', '/alerts-edit/edit/sample-2', '/alerts-edit/new', '/dashboard/summit-days',
  '/dashboard/coastal-notices', '/dashboard/create', '/dashboard/add-item/view', '/trash/mountain-guides',
  '/menu', '/settings', '/colors', '/info', '/login', '/register', '/delete-info', '/articles', '/articles/2047300',
  '/report-issue', '/plugins', '/dev', '/debug', '/startup-debug', '/widgets', '/garmin', '/garmin-edge',
];

/**
 * Kept apart from the other links so that each of these gets leadsNowhere. The bare percent signs
 * in the last one are malformed encoding, on which decodeURIComponent throws.
 */
const deadLinks = ['/station/%2E%2E%2Fx', '/plugin/none', '/nothing?%%%,,,m:9,i:,p:zzz,99.0,999.0,99'];

// prettier-ignore
const overlays = [
  'radar', 'satellite', 'rainAccu', 'capAlerts', 'avalancheDanger', 'fwi', 'icing', 'drought40', 'waves', 'thunder',
];

const pois = [
  'favs',
  'cities',
  'wind',
  'metars',
  'cams',
  'pgspots',
  'tide',
  'firespots',
  'airq',
  'radiosonde',
];

/**
 * The ident becomes the name, so stops that open the same screen with different parameters need a
 * name of their own.
 */
const withoutLink = (ident: PluginIdent, params?: object, only?: Stop['only']): Stop => ({
  name: ident,
  open: [ident, params],
  only,
});

/**
 * For the planted files the name follows the spread and so replaces "upload", which all of them
 * would otherwise share.
 */
export const stops: Stop[] = [
  ...links.map((link) => ({ name: link, link })),
  ...deadLinks.map((link) => ({ name: link, link, leadsNowhere: true })),
  ...overlays.map((overlay) => ({ name: `overlay ${overlay}`, overlay })),
  ...pois.map((pois) => ({ name: `points ${pois}`, pois })),
  ...plantedFiles.map(({ type, buffer }) => ({
    ...withoutLink('upload', { type, content: buffer.toString() }),
    name: `file ${type}`,
  })),
  { name: 'start', link: '' },
  {
    ...withoutLink('startup-promos', {
      typeOfPromo: 'featured',
      data: { id: 1, content: `<p>${markup}</p>` },
    }),
    link: '',
  },
  {
    ...withoutLink('startup-live-alerts', {
      alerts: [{ type: 'rain', title: markup, body: markup }],
      coords: place,
    }),
    link: '',
  },
  { name: '/distance', link: '/distance/46.9,7.4;47.5,8.5', only: 'touch' },
  ...(
    [
      'app-review-dialog',
      'consent',
      'globe',
      'location-permission',
      'map-selector',
      'perf-overlay',
      'search',
      'share',
      'sun-moon',
      'watch-faces',
      'wind-trajectories',
    ] as const
  ).map((ident) => withoutLink(ident)),
  withoutLink('search-my-location', place),
  withoutLink('contextmenu', { ...place, containerPoint: { x: 150, y: 200 } }),
  withoutLink('picker-mobile', undefined, 'touch'),
  withoutLink('fav-layers', undefined, 'touch'),
  withoutLink('nearest-webcams-mobile', place, 'touch'),
  withoutLink('picker', place, 'desktop'),
  withoutLink('distance-desktop', place, 'desktop'),
];

/** Two of a kind, which share a screen or the map. */
export type Pair = [former: Stop, latest: Stop];

/**
 * The kind becomes the key: pair('overlay', 'rain', 'icing') gives { name: 'rain', overlay: 'rain'
 * } and the same for icing. Names get no prefix here, so wind and temp name both overlays and
 * points; the key tells which is meant.
 */
const pair = (kind: 'link' | 'overlay' | 'pois', former: string, latest: string): Pair => [
  { name: former, [kind]: former },
  { name: latest, [kind]: latest },
];

const elsewhere = '60.170/24.940';

export const pairs = [
  pair('link', `/${at}`, `/${elsewhere}`),
  pair('link', `/multimodel/${at}`, `/multimodel/${elsewhere}`),
  pair('link', `/sounding/${at}`, `/sounding/${elsewhere}`),
  pair('link', '/station/ad-LSZH', '/station/wmo-110393'),
  pair('link', '/airport/ENGM', '/airport/KJFK'),
  pair('link', '/webcams/94891', '/webcams/94883'),
  pair('link', '/dashboard/summit-days', '/dashboard/coastal-notices'),
  pair('overlay', 'wind', 'temp'),
  pair('overlay', 'rain', 'icing'),
  pair('overlay', 'turbulence', 'icing'),
  pair('overlay', 'capAlerts', 'avalancheDanger'),
  pair('pois', 'cities', 'metars'),
  pair('pois', 'wind', 'temp'),
];

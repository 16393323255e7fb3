/*
 * Tells for each plugin how to see whether it has grown old while left open, or gives a sentence
 * on why that needs no check here. An entry is one screen, a list of screens for a plugin that is
 * looked at in several visits, or such a sentence. A screen names its visit and how it is opened,
 * and its parts lead from a readable name to the selectors for changing values and for the sign of
 * age. As the table is a Record over PluginIdent, the type check fails when a plugin has no entry.
 */
import type { PluginIdent } from '@kovraCore';

/** A page on which screens are left open. Users see one at a time, but each renews itself. */
export type Visit = 'places' | 'lists' | 'phone' | 'greeting' | 'picker';

/**
 * Signs that name an age hang on the times that the tests hand to leaveOpen. For 'places' the last
 * two are 11:10Z and 13:10Z, so a webcam there says 2h; for 'lists' they are 01:50Z and 09:50Z, so
 * the list of webcams says 8h ago. Whoever moves those times has to adapt these texts. A part may
 * have values alone, like the forecast, or a sign alone, like the planned route; an attribute
 * stands beside values, since it is read from the elements they select.
 */
export interface LeftOpen {
  /** Where it says what changes with the hours; without it only the sign tells. */
  values?: string;
  /** The attribute that says it, where no text does. */
  attribute?: string;
  /** How old values give themselves away while nothing newer can be had. */
  sign?: string;
}

/**
 * One plugin may need several of these: a station is looked at under 'places' for the age of its
 * values, and under 'phone', with another id, for the maximum and the rain of the day.
 */
interface Screen {
  on: Visit;
  params?: object;
  /** What opens it where another screen must be there first. */
  button?: string;
  /** Closes others as it opens, so it goes first. */
  makesRoom?: boolean;
  /** Selectors within the screen, by what a failure names. */
  parts: Record<string, LeftOpen>;
}

/**
 * Shared by the forecast, the comparison, the sounding and the nearest webcams, so moving it
 * changes what all four show.
 */
const place = { lat: 50.1, lon: 14.4 };

/**
 * The box of a failure is not enough, it has to contain the word as well: an error that doesn't
 * call the values old is no sign.
 */
const outdated = '.load-failure:has-text("Outdated")';

/** In other tests of this folder, which forge the weather or read the map. */
const inHazards = 'see hazards.test.ts';
/**
 * Like the other sentences here, it takes the place of a Screen in the table. A plugin with a
 * sentence has no visit and no selectors, so the sentence is all that a reader learns about why it
 * is left out.
 */
const onMap = 'see map.test.ts';
const isTool = 'tells nothing of the weather';
/**
 * Such content changes by the user's hand and not with the hours, so a page left open has nothing
 * to renew.
 */
const isMade = 'holds what the user has made or chosen';
const isGuide = 'a guide or a form';
/**
 * Computed in the page, it waits for no newer answer from a server, and its text says which moment
 * it is for.
 */
const ofMoment = 'belongs to the moment that its text names, and is computed here';

/** What each screen says of the present, or why nothing in it grows old. */
export const screens: Record<PluginIdent, Screen | Screen[] | string> = {
  accumulations: onMap,
  airport: {
    on: 'places',
    params: { id: 'LKPR' },
    parts: { 'an airport': { values: '[aria-label="METAR"] .words', sign: outdated } },
  },
  alerts: { on: 'places', parts: { 'the alerts': { values: 'article', sign: outdated } } },
  'alerts-edit': isGuide,
  'app-review-dialog': isGuide,
  articles: { on: 'lists', parts: { 'the news': { values: 'header', sign: '.author:has-text("11h ago")' } } },
  'avalanche-danger': inHazards,
  'avalanche-danger-detail': inHazards,
  'cap-alerts': inHazards,
  'cap-alerts-detail': inHazards,
  colors: isMade,
  consent: isGuide,
  contextmenu: isTool,
  dashboards: {
    on: 'places',
    params: { dashboardId: 'summit-days' },
    parts: { 'a dashboard': { values: 'li', sign: outdated } },
  },
  'day-switcher': onMap,
  debug: isTool,
  'delete-info': isGuide,
  detail: { on: 'places', params: place, parts: { 'the forecast': { values: '.forecast-table' } } },
  'developer-mode': isTool,
  distance: isMade,
  'distance-desktop': isMade,
  'embed-ui': isTool,
  'external-plugins': isTool,
  'fav-layers': isTool,
  favs: {
    on: 'places',
    parts: {
      'the favourites': { values: 'li:not(:has-text("Zermatt"))', sign: 'li:has-text("2h 10m ago")' },
    },
  },
  'fire-danger': onMap,
  garmin: isGuide,
  'garmin-edge': isGuide,
  'gl-particles': onMap,
  globe: onMap,
  hurricanes: inHazards,
  info: {
    on: 'lists',
    parts: { 'the age of the data': { values: '.updates', sign: '.updates:has-text("8h ago")' } },
  },
  isolines: onMap,
  'levels-range': onMap,
  'location-permission': isGuide,
  login: isGuide,
  'map-selector': isTool,
  menu: { on: 'phone', parts: { 'the menu': { values: '.update', sign: '.update:has-text("8h ago")' } } },
  'mobile-calendar': {
    on: 'phone',
    parts: { 'the days on a phone': { values: '.now', attribute: 'style' } },
  },
  'mobile-ui': isTool,
  multimodel: { on: 'places', params: place, parts: { 'the comparison': { values: '.forecast-table' } } },
  'nearest-stations': {
    on: 'places',
    button: '[data-plugin="nearest-stations"] > button',
    parts: { 'the nearest stations': { values: '.observation', sign: '.observation:has-text("2h")' } },
  },
  'nearest-webcams': 'has the content of nearest-webcams-mobile',
  'nearest-webcams-mobile': {
    on: 'phone',
    params: place,
    parts: { 'the nearest webcams': { values: '.badge', sign: '.badge:has-text("8h ago")' } },
  },
  onboarding: isGuide,
  'perf-overlay': isTool,
  picker: onMap,
  'picker-mobile': {
    on: 'picker',
    params: { lat: 50.1008, lon: 14.26 },
    parts: { 'the report under the dot': { values: '.report', sign: 'small:has-text("8h ago")' } },
  },
  'poi-libs': inHazards,
  'progress-bar': { on: 'lists', parts: { 'the days': { values: 'i[style*="left"]', attribute: 'style' } } },
  'radar-plus': { on: 'places', parts: { 'the radar': { values: '[role="slider"]' } } },
  radiosonde: {
    on: 'lists',
    params: { id: 'radiosonde-111822' },
    parts: { 'an ascent': { values: '.plugin__title', sign: outdated } },
  },
  'report-issue': isGuide,
  rhbottom: isTool,
  'rhpane-top': isTool,
  rplanner: {
    on: 'lists',
    params: { view: 'vfr', coords: '50,14;51,15' },
    parts: { 'a planned route': { sign: outdated } },
  },
  search: {
    on: 'lists',
    makesRoom: true,
    parts: { 'the search': { values: '.badge', sign: '.results:not(:has(.badge))' } },
  },
  'search-input': isTool,
  'search-my-location': isTool,
  settings: isMade,
  share: isTool,
  sounding: {
    on: 'places',
    params: place,
    parts: { 'a sounding': { values: '.sounding-info', sign: outdated } },
  },
  'startup-articles': 'a card with an article, which does not change',
  'startup-debug': isTool,
  'startup-live-alerts': 'see LiveAlertsCard.browser.test.ts',
  'startup-pin2hp': {
    on: 'greeting',
    parts: { 'the pinned favourites': { values: 'li', sign: 'li:has-text("8h ago")' } },
  },
  'startup-promos': 'an advertisement',
  'startup-weather': { on: 'greeting', parts: { 'the greeting': { values: '.now', sign: '.age' } } },
  station: [
    {
      on: 'places',
      params: { id: 'ad-LSZH' },
      parts: {
        'a station': { values: '.station__values', sign: '.station__how-old:has-text("2h")' },
        'webcams near a station': { values: '.station__webcam', sign: '.station__webcam:has-text("2h")' },
      },
    },
    {
      on: 'phone',
      // There it gets warmer meanwhile, and rains.
      params: { id: 'ad-SBCF' },
      parts: {
        'the maximum of the day': { values: '.station__mini-graph .day:last-of-type b' },
        'the rain of the day': { values: '.station__mini-graph .day:last-of-type .rain' },
      },
    },
  ],
  'sun-moon': ofMoment,
  upload: 'a file; see userFiles.test.ts for one that changes',
  uploader: isMade,
  'watch-faces': isGuide,
  webcams: {
    on: 'lists',
    parts: { 'the list of webcams': { values: '.age', sign: '.age:has-text("8h ago")' } },
  },
  'webcams-detail': {
    on: 'places',
    params: { id: 94891 },
    parts: { 'a webcam': { values: '.badge', sign: '.badge:has-text("2h")' } },
  },
  widgets: isGuide,
  'wind-trajectories': 'drawn anew with each run of the map’s model',
};

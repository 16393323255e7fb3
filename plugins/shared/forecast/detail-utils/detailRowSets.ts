/*
 * Holds the table rows of each model and display, built from a few sets that many models share. A
 * display's key being present is also what `productSupportsDisplay` looks for, so adding or
 * removing one changes which displays a model offers, not just its rows.
 */
import type { PointProductIdent } from '@kovraCore';
import type { DetailDisplay } from './detailDisplayModes';

type RowSet = Partial<Record<DetailDisplay, readonly string[]>>;

const basic: RowSet = {
  table: ['hour', 'icon', 'temp', 'feelTemp', 'rain', 'wind', 'gust', 'windDir'],
  wind: ['hour'],
  meteogram: ['hour', 'iconSmall', 'tempCombined', 'windCombined', 'rainClouds'],
  airgram: ['hour', 'airTemp', 'rainClouds'],
};

/**
 * The spread copies `basic` and then replaces its meteogram list with a new one, so `basic` itself
 * keeps its five rows. The `!` is needed because `RowSet` makes every display optional.
 */
const withCloudBase: RowSet = { ...basic, meteogram: [...basic.meteogram!, 'cbase'] };

const waves: RowSet = {
  waves: [
    'hour',
    'iconSmall',
    'temp',
    'windCombined',
    'waves',
    'swell1',
    'swell1Period',
    'wavesPower',
    'tides',
  ],
};

const airQuality: RowSet = {
  airq: ['hourNoSeparator', 'aqiIcons', 'aqi', 'pm2p5', 'pm10', 'dust', 'cosc', 'no2', 'so2'],
};

/** The rows that a model offers in each display, from the top down. */
export const detailRowSets: Partial<Record<PointProductIdent, RowSet>> = {
  mblue: withCloudBase,
  ecmwf: withCloudBase,
  iconEu: withCloudBase,
  iconD2: withCloudBase,
  icon: basic,
  gfs: basic,
  arome: basic,
  aromeAntilles: basic,
  aromeFrance: basic,
  aromeReunion: basic,
  canHrdps: basic,
  czeAladin: basic,
  hrrrConus: basic,
  hrrrAlaska: basic,
  'rrfs-conus': basic,
  'rrfs-ak': basic,
  'rrfs-hi': basic,
  'rrfs-pr': basic,
  bomAccess: basic,
  bomAccessAd: basic,
  bomAccessBn: basic,
  bomAccessDn: basic,
  bomAccessNq: basic,
  bomAccessPh: basic,
  bomAccessSy: basic,
  bomAccessVt: basic,
  ukv: basic,
  jmaMsm: basic,
  ecmwfWaves: waves,
  iconEuWaves: waves,
  gfsWaves: waves,
  canRdwpsWaves: waves,
  jmaCwmWaves: waves,
  cams: airQuality,
  camsEu: airQuality,
};

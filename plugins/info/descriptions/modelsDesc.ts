/*
 * Describes the forecast models in English, keyed by product ident like the credits in the models
 * module. Products that come from one model family share a constant, and the Australian cities get
 * one text through forAccessCities. The warnings are no model, so their text is taken from
 * overlaysDesc and an edit there shows in both places. That value is read while this module loads,
 * so overlaysDesc and the modules it imports must not import this one: in such a cycle the
 * constant might not be set yet.
 */
import type { ProductIdent } from '@kovraCore';
import { forAccessCities } from './models';
import { overlaysDesc } from './overlaysDesc';

/**
 * Used for both ecmwf and efi, so it speaks of the model in general and leaves the extreme index
 * to the descriptions of its own layers. The grid of 9 km also stands in the model's name in the
 * credits. Many of the texts below repeat such a figure, for instance 22 km for GFS or 2.2 km for
 * ICON-D2, and nothing ties the two together: when a provider refines its grid, change both.
 */
const ecmwf =
  'The global model of the European Centre for Medium-Range Weather Forecasts, which more than thirty states run together. Its grid is 9 km wide. It runs four times a day, and the two main runs look up to 15 days ahead. It is among the most accurate models for the days to come, but too coarse for single thunderstorms and narrow valleys.';

/**
 * One text for two products that differ in how often they run, so both rhythms are named. The
 * reach counts from the start of a run: one of 18 hours that starts at 13:00 ends at 07:00 the
 * next day, and one of 48 hours at 13:00 two days later.
 */
const hrrr =
  'High-Resolution Rapid Refresh, run by NOAA on a grid of 3 km: every hour for the contiguous United States, every three hours for Alaska. It takes in the latest radar measurements and computes thunderstorms directly. Most runs cover 18 hours, four a day cover 48. It is at its best for the next few hours.';

/**
 * Shared by the four regions, which is why both grid widths appear: 3 km holds for the contiguous
 * states and Alaska, 2.5 km for the two island regions, as in the names of the credits. The
 * longest reach of 84 hours is three and a half days.
 */
const rrfs =
  'The Rapid Refresh Forecast System, with which NOAA unites its regional models of North America. Its grid is 3 km wide, 2.5 km for Hawaii and Puerto Rico. It is updated every hour, and its long runs reach 84 hours. It resolves thunderstorms, sea breezes and winds in the mountains.';

/** Plain texts. */
export const modelsDesc: Partial<Record<ProductIdent, string>> = {
  ecmwf,
  efi: ecmwf,
  gfs: 'The Global Forecast System of NOAA, the weather agency of the United States, shown on a grid of 22 km. It runs four times a day and looks about two weeks ahead. It is good for the large picture and as a second opinion; coasts and mountains are only roughly resolved.',
  nems: 'A family of regional models that the Swiss company meteoblue runs on a framework of NOAA, with grids from 4 km in Central Europe to 12 km. It is updated twice a day and covers about three days. Its strength is local wind, cloud and temperature in and around the Alps.',
  iconEu:
    'The European part of the model ICON, run by the German weather service DWD on a grid of 7 km. It is updated every three hours and looks up to five days ahead. It joins the reach of a global model with much of the detail of a local one.',
  iconD2:
    'The finest model of the German weather service DWD: 2.2 km over Germany, the Alps and the countries around them. It runs every three hours for the next 48. It takes in radar measurements and computes showers and thunderstorms directly, which also makes it good for gusts, fog and valley winds.',
  capAlerts: overlaysDesc.capAlerts,
  canHrdps:
    'The High Resolution Deterministic Prediction System of the Meteorological Service of Canada. It covers most of Canada and the north of the United States on a grid of 2.5 km, and runs four times a day for the next 48 hours. It does best where mountains, lakes and coasts shape the weather.',
  canRdwpsWaves:
    'The Regional Deterministic Wave Prediction System of the Meteorological Service of Canada, shown on a grid of 2.5 km. Driven by the winds of the Canadian regional model, it computes the waves on the Great Lakes and off the coasts four times a day for the next 48 hours, and takes ice into account.',
  czeAladin:
    'The model of the Czech Hydrometeorological Institute, developed together with other European weather services. It covers Central Europe on a grid of 2.3 km and runs four times a day for up to three days. It is tuned to the hills and basins of the region, their showers and their winter inversions.',
  cams: 'The global forecast of the Copernicus Atmosphere Monitoring Service. ECMWF computes it with its weather model IFS, extended by chemistry and aerosols and corrected by satellite measurements. It has a grid of 40 km and runs twice a day for five days. It follows dust, smoke and pollution across continents, but sees no single town.',
  camsEu:
    'The European forecast of the Copernicus Atmosphere Monitoring Service: the median of about a dozen air quality models from institutes across Europe. It has a grid of 10 km and is made once a day for four days. The median is more reliable than any one of its models; beside busy roads the air is still worse than it shows.',
  cmems:
    'The global ocean forecast of the Copernicus Marine Service, run by Mercator Ocean International. It joins an ocean model with measurements from satellites and drifting floats, on a grid of about 9 km, once a day for ten days. It shows the great currents and their eddies well, but not harbours and narrow straits.',
  hrrrAlaska: hrrr,
  hrrrConus: hrrr,
  'rrfs-conus': rrfs,
  'rrfs-ak': rrfs,
  'rrfs-hi': rrfs,
  'rrfs-pr': rrfs,
  bomAccess:
    'The global model of the Australian Bureau of Meteorology, built on the Unified Model of the British Met Office. It has a grid of 12 km and runs four times a day, for up to ten days. It is a good choice for Australia and the oceans around it.',
  ...forAccessCities(
    'The city models of the Australian Bureau of Meteorology, each of which covers one densely settled region on a grid of 1.5 km. They are updated four times a day for the next 36 hours, and resolve sea breezes, cool changes and thunderstorms.',
  ),
  jmaMsm:
    'The Meso-Scale Model of the Japan Meteorological Agency, for Japan and the seas around it, on a grid of 5 km. It runs every three hours for 39 hours, twice a day for 78. It is made to warn of heavy rain and strong wind, and to serve aviation.',
  jmaCwmWaves:
    'The Coastal Wave Model of the Japan Meteorological Agency. It computes the waves around Japan on a grid of 5 km, four times a day and for several days ahead. Unlike global wave models it sees the shelter that islands and peninsulas give.',
};

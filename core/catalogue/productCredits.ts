/*
 * Maps provider names to their public pages and builds the linked logos from them as HTML strings.
 * The strings are put together once, when the module loads, so a later change of the web server's
 * address does not reach them. Logos that look up their page by name need that entry to stay:
 * without it the link would point to "undefined".
 */
import { servers } from '../foundation/network/servers';

/** Public pages of the organisations behind the products, by the name under which products list them. */
export const providerPages: Readonly<Record<string, string>> = {
  BOM: 'https://www.bom.gov.au',
  CHMI: 'https://www.chmi.cz',
  Copernicus: 'https://www.copernicus.eu',
  CzechGlobe: 'https://www.czechglobe.cz',
  DWD: 'https://www.dwd.de',
  ECMWF: 'https://www.ecmwf.int',
  EUMETSAT: 'https://www.eumetsat.int',
  JMA: 'https://www.jma.go.jp',
  meteoblue: 'https://www.meteoblue.com',
  'meteoblue.com': 'https://www.meteoblue.com',
  'mapy.com': 'https://mapy.com',
  'Met Office': 'https://www.metoffice.gov.uk',
  MF: 'https://meteofrance.com',
  MSC: 'https://weather.gc.ca',
  NASA: 'https://www.nasa.gov',
  NCEP: 'https://www.weather.gov/ncep/',
  NOAA: 'https://www.noaa.gov',
};

/**
 * An empty class name makes the inner expression an empty string, so no class attribute is
 * written. Content goes in as it is, which lets callers nest pictures and paragraphs but means
 * that nothing is escaped.
 */
const createLink = (page: string, content: string, className = '') =>
  `<a href="${page}" target="_blank" rel="noopener"${className && ` class="${className}"`}>${content}</a>`;

const createPicture = (file: string, name: string) =>
  `<img src="${servers.webSite}/img/${file}" alt="${name}">`;

/**
 * Picture and text share one link, so a click on either opens the page.
 */
const droughtReports = createLink(
  'https://www.intersucho.cz',
  createPicture('providers/czechglobe.png', 'CzechGlobe') +
    '<p style="white-space: pre-wrap">Help us monitor the impacts of fire and drought in your region for a safer world: report them at intersucho.cz</p>',
  'uiyellow clickable-size flex-container mb-15 rhmessage-with-text',
);

/** What desktops show below the right-hand pane while a product is open. */
export const productLogos = {
  atmosphere: createLink(
    'https://atmosphere.copernicus.eu',
    createPicture('providers/copernicus-white.svg', 'Copernicus'),
  ),
  marine: createLink(
    'https://marine.copernicus.eu',
    createPicture('providers/copernicus-marine-service.svg', 'Copernicus Marine Service'),
  ),
  metOffice: createLink(
    providerPages['Met Office']!,
    createPicture('providers/metoffice-white-horizontal.svg', 'Met Office'),
  ),
  jma: createLink(providerPages.JMA!, createPicture('providers/jma-white-horizontal.svg', 'JMA')),
  nems: createLink(
    providerPages.meteoblue!,
    `<span style="white-space: nowrap">NEMS4 model by ${createPicture('logo-mb.svg', 'meteoblue')}</span>`,
  ),
  droughtReports,
};

/**
 * Addresses of the server roles. Each is an environment variable at build time, relative or absolute;
 * by default every role is the sample back end that is served beside the page.
 */
export const assetsFolder = 'v/51.4.4.mob.3fc4';

const role = (variable: string, fallback: string) => (process.env[variable] ?? fallback).replace(/\/+$/, '');

export const serverSettings = {
  dataNode: role('KOVRA_DATA_NODE', '/sandbox/data-node'),
  account: role('KOVRA_ACCOUNT', '/sandbox/account'),
  weatherImages: role('KOVRA_WEATHER_IMAGES', '/sandbox/weather-images'),
  tiles: role('KOVRA_TILES', '/sandbox/tiles'),
  staticMaps: role('KOVRA_STATIC_MAPS', '/sandbox/static-maps'),
  radar: role('KOVRA_RADAR', '/sandbox/radar'),
  satellite: role('KOVRA_SATELLITE', '/sandbox/satellite'),
  webcams: role('KOVRA_WEBCAMS', '/sandbox/webcams'),
  gallery: role('KOVRA_GALLERY', '/sandbox/gallery'),
  webSite: role('KOVRA_WEB_SITE', '/sandbox/web-site'),
};

export type ServerRole = keyof typeof serverSettings;

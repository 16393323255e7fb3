/*
 * Tells which provider's radar covers a place, by measuring the distance to the radar sites on the
 * flat Mercator map.
 */
import { readPlace, type Role } from '../../../server/routes';
import { findProvider } from '../../../sky/providers';
import { getRadarSites } from '../../../sky/radarSites';
import { toMercatorY } from '../../../world/mercator';

/** Whose radar sees a place; an empty record where none does. */
export const radarProviders: Role = () => ({
  'GET /reverse/v3/radar-provider/:lat/:lon': (request) => {
    const { lat, lon } = readPlace(request);
    // Longitude becomes a share of the map's width, so 0 gives 0.5 and 90 gives 0.75. The sites'
    // positions and radii are compared in these same units.
    const [x, y] = [lon / 360 + 0.5, toMercatorY(lat)];
    if (!getRadarSites().some((site) => Math.hypot(site.x - x, site.y - y) < site.radius))
      return { body: {} };
    const { name, url, logo } = findProvider('radar', lon, request);
    return { body: { name, url, img: logo, text: `${name} (made up)`, abbrev: name, countryCode: 'xx' } };
  },
});

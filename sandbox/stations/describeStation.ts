/*
 * Builds the header that precedes a station's data. Air-quality sensors get a short form with
 * their provider; the other kinds add declination, reporting pace and, where there is one, the
 * twin station under another kind. Personal stations also carry what their owner has entered.
 */
import { findDeclination } from '../world/declination';
import { describeSensor } from './airQuality';
import { getPace, hourMs, minuteMs } from './observe';
import { findDuplicate, findNearestSites, type Site } from './sites';

const stationTypes: Record<string, string> = {
  ad: 'Airport METAR station',
  wmo: 'SYNOP station',
  madis: 'Madis station',
  pws: 'Personal weather station',
  buoy: 'Buoy',
  ship: 'Ship',
};

/**
 * Drops the prefix up to the first hyphen; an id without one stays whole, as indexOf then gives -1
 * and the slice starts at 0.
 */
const codeOf = ({ id }: Site) => id.slice(id.indexOf('-') + 1);

/** What an owner has typed in and uploaded: a page, often without its scheme, and the view on a day in spring. */
function describeOwnerContent(site: Site, webcamsOrigin: string) {
  const [camera] = findNearestSites('cams', site.lat, site.lon, 1);
  // Noon by the sun, at 15 degrees to the hour: a longitude of 79.85 gives 07:00 UTC.
  const noon = Date.UTC(2026, 3, 15, 12) - Math.round(site.lon / 15) * hourMs;
  return {
    url: `${site.chance > 0.5 ? 'https://' : ''}weather.example.org/${codeOf(site).toLowerCase()}/`,
    image: camera && `${webcamsOrigin}/picture/${camera.site.id}/${noon}/thumbnail.jpg`,
  };
}

/** The header of a station's record. */
export function describeStation(site: Site, webcamsOrigin: string) {
  const { kind, name, lat, lon, elevation } = site;
  const { intervalMs, delayMs } = getPace(site);
  const header = {
    id: codeOf(site),
    type: kind,
    name,
    lat,
    lon,
    elevation,
    cc: site.countryCode.toLowerCase(),
  };
  if (kind === 'airq') return { ...header, source: describeSensor(site).source };
  // Without a duplicate the spread below adds nothing, so both of its fields are absent together.
  const duplicate = findDuplicate(site);
  return {
    ...header,
    stationType: stationTypes[kind],
    declination: findDeclination(site),
    observation: { avgFreqMin: intervalMs / minuteMs, avgDelayMin: delayMs / minuteMs },
    ...(duplicate && { duplicityId: codeOf(duplicate), duplicityType: duplicate.kind }),
    ...(kind === 'pws' && { content: describeOwnerContent(site, webcamsOrigin) }),
  };
}

/*
 * Tells the user when a region in view gets no picture from its satellites. Each live manifest
 * passes through the debounced check, which compares the newest frame's sources with the groups of
 * satellites and the map's bounds, then shows one message for all regions found. The time of the
 * last message is kept in the store and silences further ones for twelve hours.
 */
import { map, store, topMessage, trans, utils, type TextKey } from '@kovraCore';
import { hourMs } from '../player/timelineScale';
import type { SatelliteManifest } from './manifests';

/**
 * In degrees. Longitudes may run past 180, so the overlap is sought at whole turns: an extent from
 * -180 to -100 meets a view from 170 to 190 after one turn, as ceil(270 / 360) and floor(370 /
 * 360) are both 1.
 */
type Extent = readonly [west: number, south: number, east: number, north: number];

const silenceMs = 12 * hourMs;

const satelliteOutageRegions = new Map<string, TextKey>([
  ['america_west', 'RADSAT_SATELLITE_OUTAGE_REGION_AMERICA_WEST'],
  ['america_east', 'RADSAT_SATELLITE_OUTAGE_REGION_AMERICA_EAST'],
  ['asia_west', 'RADSAT_SATELLITE_OUTAGE_REGION_ASIA_WEST'],
  ['asia_east', 'RADSAT_SATELLITE_OUTAGE_REGION_ASIA_EAST'],
  ['africa_europe', 'RADSAT_SATELLITE_OUTAGE_REGION_AFRICA_EUROPE'],
]);

/** In any copy of the world. */
const extentIntersectsView = ([west, south, east, north]: Extent, view: Extent) =>
  north >= view[1] &&
  south <= view[3] &&
  Math.ceil((view[0] - east) / 360) <= Math.floor((view[2] - west) / 360);

/** The regions in view of which no satellite has contributed to the newest frame. */
export function findOutageRegions({ images, satellites, composite_groups }: SatelliteManifest, view: Extent) {
  const { sources } = images.at(-1)!;
  return composite_groups
    .filter(
      ({ members, outage_region }) =>
        outage_region &&
        !sources.some(({ sat }) => members.includes(sat)) &&
        satellites.some(({ name, extents }) => members.includes(name) && extentIntersectsView(extents, view)),
    )
    .map(({ outage_region }) => outage_region);
}

function showSatelliteOutage(manifest: SatelliteManifest): void {
  const shownAt = store.get('satelliteLastOutageMessageTs') ?? 0;
  if (store.get('overlay') !== 'satellite' || Date.now() - shownAt < silenceMs) return;
  const bounds = map.map.getBounds();
  const view = [bounds.getWest(), bounds.getSouth(), bounds.getEast(), bounds.getNorth()] as const;
  const names = findOutageRegions(manifest, view).map((region) => {
    // A region without a translation appears under the name the manifest gives it.
    const key = satelliteOutageRegions.get(region);
    return key ? trans.t[key] : region;
  });
  if (!names.length) return;
  // Set only once there is something to show, so a check that finds no outage doesn't start the
  // silence.
  store.set('satelliteLastOutageMessageTs', Date.now());
  const html = utils.templateHtml(trans.t.RADSAT_SATELLITE_OUTAGE_MESSAGE, { regions: names.join(', ') });
  void topMessage.displayTopMessage({ html, type: 'error', timeout: 15_000 });
}

/** Of lists that come in a burst only the last one counts. */
export const checkSatelliteOutage = utils.debounce(showSatelliteOutage, 2000);

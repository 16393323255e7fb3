/*
 * Lists the warnings for one place at one moment, read from the simulated weather and storms.
 * Thunder and rain need a working radar within range, while tropical cyclones are reported without
 * one. The alerts are gathered first and get their common time at the end.
 */
import { measureDistanceKm } from '../maps/projection';
import { minuteMs } from '../sky/frameTimes';
import { getRadarSites } from '../sky/radarSites';
import { weatherAt } from '../world/weatherAt';
import { listStorms } from './storms';

export interface LiveAlert {
  type: 'storm' | 'rain' | 'hurricane';
  title: string;
  body: string;
  updated: number;
  lat?: number;
  lon?: number;
  stormId?: string;
  distanceKm?: number;
}

/** mm/h */
const leastRain = 2;
/** Strikes per km² and day. */
const leastLightning = 0.2;
const cycloneReachKm = 800;

/** What happens at a place within the hour, as far as a radar sees it, and the tropical cyclones near by. */
export function findLiveAlerts(lat: number, lon: number, now: number, unit: string): LiveAlert[] {
  const alerts: Omit<LiveAlert, 'updated'>[] = [];
  const measureKm = (other: { lat: number; lon: number }) =>
    measureDistanceKm(lat, lon, other.lat, other.lon);

  if (getRadarSites().some((site) => site.trouble !== 'silent' && measureKm(site) < site.rangeKm)) {
    const coming = [0, 20, 40, 60].map((minutes) => ({
      minutes,
      ...weatherAt({ lat, lon, ts: now + minutes * minuteMs }),
    }));
    // Looks at the present alone, hence the distance of 0.
    if (coming[0]!.lightning > leastLightning) {
      alerts.push({ type: 'storm', title: '⚡ Storm alert', body: 'A storm is close to you', distanceKm: 0 });
    }
    // Finds the earliest wet moment, so there is one rain alert at most. Its `minutes` may be 0,
    // which picks the text for rain that is already falling.
    const wet = coming.find(({ rain }) => rain > leastRain);
    if (wet) {
      const kind = wet.snowfall > wet.rain / 2 ? 'Heavy snow' : 'Heavy rain';
      const body = wet.minutes
        ? `${kind} is likely in about ${wet.minutes} minutes`
        : `${kind} is falling around you`;
      alerts.push({ type: 'rain', title: `🌧️ ${kind}`, body });
    }
  }
  for (const storm of listStorms(now).storms) {
    // Rounded before the comparison, so 800.4 km still counts as within reach.
    const distanceKm = Math.round(measureKm(storm));
    if (distanceKm > cycloneReachKm) continue;
    // Changes the text alone: 500 km reads as 311 mi, while `distanceKm` stays in kilometres. Any
    // unit other than `mi` gives kilometres.
    const distance = unit === 'mi' ? `${Math.round(distanceKm / 1.609)} mi` : `${distanceKm} km`;
    const body = `${storm.name || 'A tropical depression'} is ${distance} away from you`;
    alerts.push({
      type: 'hurricane',
      title: '🌀 Tropical cyclone',
      body,
      lat: storm.lat,
      lon: storm.lon,
      stormId: storm.id,
      distanceKm,
    });
  }
  return alerts.map((alert) => ({ ...alert, updated: now }));
}

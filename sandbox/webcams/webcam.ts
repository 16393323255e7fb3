import type { Site } from '../stations/sites';
import { hashNumber } from '../world/noise';
import { locateSun } from '../world/sun';
import { findScenery, type Scenery } from './findScenery';

const minuteMs = 60_000;
const hourMs = 60 * minuteMs;
const dayMs = 24 * hourMs;

interface Category {
  names: { en: string; de: string };
  suits: (scenery: Scenery) => boolean;
  views: string[];
}

export const categories: Record<string, Category> = {
  mountain: {
    names: { en: 'Mountains', de: 'Berge' },
    suits: ({ relief }) => relief > 0.45,
    views: ['Mountain panorama', 'Towards the summits', 'Up the valley'],
  },
  ski: {
    names: { en: 'Ski resorts', de: 'Skigebiete' },
    suits: ({ relief, isTown, water }) => relief > 0.8 && !isTown && !water,
    views: ['Valley station', 'Nursery slopes'],
  },
  beach: {
    names: { en: 'Beaches', de: 'Strände' },
    suits: ({ water, isTown }) => water === 'sea' && !isTown,
    views: ['Beach', 'Across the bay'],
  },
  harbor: {
    names: { en: 'Harbours', de: 'Häfen' },
    suits: ({ water, isTown }) => water === 'sea' && isTown,
    views: ['Harbour', 'Waterfront'],
  },
  lake: {
    names: { en: 'Lakes', de: 'Seen' },
    suits: ({ water }) => water === 'lake',
    views: ['Lakeside', 'Sailing club'],
  },
  city: {
    names: { en: 'Towns', de: 'Städte' },
    suits: ({ isTown }) => isTown,
    views: ['Old town', 'Over the roofs', 'From the water tower'],
  },
  forest: {
    names: { en: 'Forests', de: 'Wälder' },
    suits: ({ isWooded }) => isWooded,
    views: ['Edge of the forest', 'Lookout'],
  },
  landscape: {
    names: { en: 'Landscape', de: 'Landschaft' },
    suits: ({ isTown }) => !isTown,
    views: ['Weather station', 'Open country'],
  },
};

function listOwnCategories({ lat, lon, id }: Site): string[] {
  const scenery = findScenery({ lat, lon, seed: Number(id) });
  return Object.keys(categories).filter((key) => categories[key]!.suits(scenery));
}

export const isOfCategory = (site: Site, category: string) => listOwnCategories(site).includes(category);

/** Some are named after their town alone. */
export function nameWebcam(site: Site): { title: string; shortTitle: string } {
  const views = listOwnCategories(site).flatMap((key) => categories[key]!.views);
  const view = views[Math.floor(hashNumber(Number(site.id), 24) * (views.length + 1))];
  return { title: view ? `${site.name}: ${view}` : site.name, shortTitle: view ?? 'unknown' };
}

const quirks = [
  'noTimelapse',
  'onlyDay',
  'stream',
  'promotion',
  'noDaylight',
  'outdated',
  'lostFrame',
] as const;

/** What sets a webcam apart, by the remainder of its id by 32; most have nothing. */
export const findQuirk = ({ id }: Site): (typeof quirks)[number] | undefined => quirks[Number(id) % 32];

/** Time of the newest picture. */
export function findUpdate(site: Site, now: number): number {
  const interval = (5 + Math.round(hashNumber(Number(site.id), 25) * 15)) * minuteMs;
  return Math.floor((now - (findQuirk(site) === 'outdated' ? 7 * hourMs : 0)) / interval) * interval;
}

/** The sun's last noon before a time, to the hour. */
const findNoon = ({ lon }: Site, ts: number) => {
  const noonMs = Math.round(12 - lon / 15) * hourMs;
  return Math.floor((ts - noonMs) / dayMs) * dayMs + noonMs;
};

/** Time of the newest picture with the sun well up; none in polar night. */
export function findDaylight(site: Site, now: number): number | undefined {
  if (findQuirk(site) === 'noDaylight') return undefined;
  const update = findUpdate(site, now);
  const { declination } = locateSun(update);
  const lat = (site.lat * Math.PI) / 180;
  const cosine = (0.05 - Math.sin(lat) * Math.sin(declination)) / (Math.cos(lat) * Math.cos(declination));
  if (cosine > 1) return undefined;
  const halfDayMs = Math.floor((Math.acos(Math.max(cosine, -1)) / Math.PI) * 12) * hourMs;
  return Math.min(update, findNoon(site, update + halfDayMs) + halfDayMs);
}

/** The time from frame to frame, and how many there are. */
export const archives = {
  hourly: [hourMs, 240],
  day: [20 * minuteMs, 72],
  month: [dayMs, 30],
  year: [7 * dayMs, 52],
  lifetime: [30 * dayMs, 36],
} as const;

/** Oldest first. Frames keep their times as the clock goes on; those that lie days apart are taken at noon. */
export function listFrameTimes(site: Site, archive: keyof typeof archives, now: number): number[] {
  const [stepMs, count] = archives[archive];
  const origin = stepMs < dayMs ? 0 : findNoon(site, 0);
  const newest = Math.floor((findUpdate(site, now) - 1 - origin) / stepMs) * stepMs + origin;
  return Array.from({ length: count }, (_, i) => newest - (count - 1 - i) * stepMs);
}

/** One frame a day: that of 6:20 UTC. */
export const isFrameLost = (site: Site, ts: number, now: number) =>
  findQuirk(site) === 'lostFrame' && ts % dayMs === 380 * minuteMs && ts !== findUpdate(site, now);

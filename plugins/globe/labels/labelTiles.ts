import { errors, type EventManager, http, servers, store } from '@kovraCore';
import type { vec3 } from 'gl-matrix';
import * as v from 'valibot';
import { listOf } from '../../shared/state/answer-shapes/index';
import { placeToDir } from '../engine/GlobeUtils';
import { getPromoControls } from '../engine/switches';
import { getTileKey, type TileCoords } from '../zoom/tileCoords';

export interface Label {
  text: string;
  category: string;
  /** From 1 for the largest countries to 7; the higher, the later it shows while the globe grows. */
  rank: number;
  point: vec3;
}

const categories = ['country-1', 'country-2', 'city-1', 'city-2', 'city-3', 'city-4'];

/** Identifier, text, category, longitude and latitude. */
const rowShape = v.looseTuple([v.unknown(), v.string(), v.string(), v.number(), v.number()]);
const tileShape = listOf(rowShape);

export const getLabelLanguage = (): string => (store.get('englishLabels') ? 'en' : store.get('usedLang'));

/** Asks once. Where there are no names there may be no file. */
export async function loadLabelTile(tile: TileCoords, abortSignal: AbortSignal): Promise<Label[]> {
  const url = `${servers.tiles}/labels/v2.1/${getLabelLanguage()}/${getTileKey(tile)}.json`;
  // So many answers would push everything else out of the cache.
  const answer = await http
    .get(url, { cache: false, abortSignal, shape: tileShape })
    .catch((error: unknown) => {
      if (errors.getHttpErrStatus(error) === 404) return { data: [] };
      throw error;
    });
  return answer.data.map(([, text, category, lon, lat]) => ({
    text,
    category,
    rank: categories.indexOf(category) + 1 || categories.length + 1,
    point: placeToDir({ lat, lon }),
  }));
}

/** The labels of the groups that are switched on, the most important first. */
export function selectShown(labels: readonly Label[]): Label[] {
  const controls = getPromoControls();
  const ofCities: Record<string, boolean | undefined> = {
    'city-1': controls.showCapitalCityLabels,
    'city-2': controls.showBigCityLabels,
    'city-3': controls.showTownLabels,
    'city-4': controls.showVillageLabels,
  };
  const isShown = ({ category }: Label) => {
    if (category.startsWith('city')) return controls.showCityLabels && (ofCities[category] ?? true);
    return category.startsWith('country') ? controls.showCountryLabels : controls.showGeographyLabels;
  };
  return labels.filter(isShown).sort((a, b) => a.rank - b.rank);
}

export function followLabelSettings(
  events: EventManager,
  onLanguage: () => void,
  onGroups: () => void,
): void {
  events.addStoreListener('usedLang', onLanguage);
  events.addStoreListener('englishLabels', onLanguage);
  events.addStoreListener('promoControls', onGroups);
}

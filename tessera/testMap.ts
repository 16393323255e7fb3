import { TesseraMap } from './index';
import type { MapOptions } from './mapOptions';

/** A map of 400 × 300 pixels for tests; `remove` takes its container along. */
export function showTestMap(options: Partial<MapOptions> = {}): TesseraMap {
  const container = document.body.appendChild(document.createElement('div'));
  container.style.cssText = 'position: absolute; top: 0; left: 0; width: 400px; height: 300px';
  const map = new TesseraMap(container, { center: [50, 15], zoom: 5, zoomControl: false, ...options });
  const remove = map.remove.bind(map);
  map.remove = () => {
    remove();
    container.remove();
    return map;
  };
  return map;
}

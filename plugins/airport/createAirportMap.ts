import { servers, store } from '@kovraCore';
import { addProtocol, TesseraMap, TileLayer, type MapOptions } from '@tessera';
import { getAirportPath } from './airportStores';

const protocol = 'airport';
export const highestZoom = 18;

/** The token is added for each request, so that it is never stale and the engine's errors can't show it. */
addProtocol(protocol, async ({ url }, { signal }) => {
  const path = url.slice(`${protocol}:/`.length);
  const token = store.get('userToken');
  const response = await fetch(
    `${servers.dataNode}${path}${token ? `?token2=${encodeURIComponent(token)}` : ''}`,
    {
      signal,
    },
  );
  if (!response.ok) throw new Error(`airport: the map tile ${path} was answered with ${response.status}`);
  return { data: await response.arrayBuffer() };
});

/** A small map that shows an airport from above. */
export function createAirportMap(
  element: HTMLElement,
  icao: string,
  options: Partial<MapOptions>,
): TesseraMap {
  const template = `${protocol}:/${getAirportPath('images', icao)}/{z}/{x}/{y}`;
  const tiles = new TileLayer(template, { tileSize: 128, maxZoom: highestZoom });
  return new TesseraMap(element, { ...options, attributionControl: false, keyboard: false, layers: [tiles] });
}

import { map, type LatLon } from '@kovraCore';
import { LayerGroup, Polyline, type LatLngForm, type Marker } from '@tessera';
import { followGeodesic } from '../shared/routes/geodesic/index';
import type { Body } from './astronomy';

export const bodyColors: Record<Body, string> = { sun: '#ffe3a1', moon: '#e5e5e5' };

/** A line from the place towards a point of the horizon, with a marker at its end. */
export class SkyRay {
  readonly #lines: Polyline[];
  readonly #group: LayerGroup;
  #opacity?: number;
  #isShown = false;

  constructor(body: Body, marker: Marker) {
    this.#lines = [
      new Polyline([], { color: '#4d4d4d', weight: 5, interactive: false }),
      new Polyline([], { color: bodyColors[body], weight: 3, interactive: false }),
    ];
    this.#group = new LayerGroup([...this.#lines, marker]);
  }

  /** Yields the line's end, to which the owner moves the marker. */
  draw({ lat, lon }: LatLon, azimuth: number, metres: number, opacity: number): LatLngForm {
    const end = followGeodesic({ lat, lng: lon }, azimuth)(metres);
    for (const line of this.#lines) {
      line.setLatLngs([{ lat, lng: lon }, end]);
      if (opacity !== this.#opacity) line.setStyle({ opacity });
    }
    this.#opacity = opacity;
    if (!this.#isShown) this.#group.addTo(map.map);
    this.#isShown = true;
    return end;
  }

  remove(): void {
    this.#group.removeFrom(map.map);
    this.#isShown = false;
  }
}

/** A quarter of what the map shows, in metres. */
export function measureRayLength(): number {
  const { lat } = map.map.getCenter();
  const { x, y } = map.map.getSize();
  const metresPerPixel = (40_075_017 * Math.cos((lat * Math.PI) / 180)) / (256 * 2 ** map.map.getZoom());
  return Math.min((Math.min(x, y) * metresPerPixel) / 4, 400_000);
}

import RadiosondePopup, { type Radiosonde } from '../popups/RadiosondePopup.svelte';
import { TiledPoi } from '../base/TiledPoi';
import type { PoiTile } from '../markers/TiledPoiLayer';

interface RadiosondeTile extends PoiTile {
  /** Last ascent, in ms. */
  time: number[];
  /** Of its report, such as `fm94`. */
  format: string[];
  /** `mobile` for ships. */
  type: string[];
  /** Where a ship heads, in degrees. */
  trajectory: (number | null)[];
}

const hourMs = 3_600_000;

/** A hull that points up. */
const ship = `<svg viewBox="0 0 20 20"><path d="M10 1c2.6 2.6 4 5.7 4 9v7.5a1.5 1.5 0 0 1-1.5 1.5h-5A1.5 1.5 0 0 1 6 17.5V10c0-3.3 1.4-6.4 4-9Zm-1.5 9v3h3v-3Z"/></svg>`;

function findFreshness(time: number): 'fresh' | 'normal' | 'obsolete' {
  const hours = (Date.now() - time) / hourMs;
  if (hours <= 3) return 'fresh';
  return hours <= 24 ? 'normal' : 'obsolete';
}

/** Where weather balloons start, on land and from ships. */
class RadiosondePoi extends TiledPoi<RadiosondeTile, Radiosonde> {
  override columns = ['time', 'type', 'trajectory'] as const;
  override pluginIdent = 'radiosonde' as const;
  override popup = RadiosondePopup;

  override updateElement(marker: HTMLElement, tile: RadiosondeTile, row: number): void {
    const isShip = tile.type[row] === 'mobile';
    marker.classList.add(findFreshness(tile.time[row]!));
    marker.classList.toggle('ship', isShip);
    marker.innerHTML = isShip ? ship : '';
    if (isShip) (marker.firstElementChild as SVGElement).style.rotate = `${Number(tile.trajectory[row])}deg`;
  }
}

export const radiosonde = new RadiosondePoi('radiosonde');

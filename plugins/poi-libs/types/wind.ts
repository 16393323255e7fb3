/*
 * Labels stations with their wind speed in the user's unit, together with an arrow for the
 * direction. Stations without a speed are not displayed.
 */
import { colors, overlays, utils } from '@kovraCore';
import { setPill } from '../markers/setPill';
import { StationsPoi } from '../base/StationsPoi';
import type { PoiTile } from '../markers/TiledPoiLayer';

interface WindTile extends PoiTile {
  /** Tenths of m/s. */
  wind: (number | null)[];
  /** Where it comes from, in degrees. */
  windDir: (number | null)[];
}

class WindPoi extends StationsPoi<WindTile> {
  override columns = ['wind', 'windDir'] as const;

  override isDisplayed({ wind }: WindTile, row: number): boolean {
    return wind[row] != null;
  }

  override updateElement(marker: HTMLElement, tile: WindTile, row: number): void {
    // Tiles carry tenths, so 53 means 5.3 m/s; the arrow, the number and the colour all need the
    // real speed.
    const speed = tile.wind[row]! / 10;
    const arrow = utils.windDir2html({ wind: speed, dir: tile.windDir[row] });
    setPill(marker, Math.round(overlays.wind.convertNumber(speed)), colors.wind.colorDark(speed, 20), arrow);
  }
}

export const wind = new WindPoi('wind');

/*
 * Labels stations with their temperature in the user's unit, on a dark tone of the temperature
 * colours.
 */
import { colors, overlays, utils } from '@kovraCore';
import { setPill } from '../markers/setPill';
import { StationsPoi } from '../base/StationsPoi';
import type { PoiTile } from '../markers/TiledPoiLayer';

interface TemperatureTile extends PoiTile {
  /** °C */
  temp: (number | null)[];
}

class TemperaturePoi extends StationsPoi<TemperatureTile> {
  override columns = ['temp'] as const;

  override isDisplayed({ temp }: TemperatureTile, row: number): boolean {
    return temp[row] != null;
  }

  override updateElement(marker: HTMLElement, tile: TemperatureTile, row: number): void {
    // Both the unit conversion and the colour scale take kelvin, so 10 °C goes in as 283.15. Rows
    // without a value are ruled out by `isDisplayed`.
    const kelvin = utils.c2kelvin(tile.temp[row]!);
    setPill(marker, `${overlays.temp.convertNumber(kelvin)}°`, colors.temp.colorDark(kelvin, 20));
  }
}

export const temp = new TemperaturePoi('temp');

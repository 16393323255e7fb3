/*
 * Labels stations with their precipitation, as a kind where the present weather names one and
 * otherwise as a measured amount. The pill's colour follows the amount in both cases.
 */
import { colors, overlays } from '@kovraCore';
import { estimateAmount, findPrecipitationKind } from '../values/presentWeather';
import { setPill } from '../markers/setPill';
import { StationsPoi } from '../base/StationsPoi';
import type { PoiTile } from '../markers/TiledPoiLayer';

interface PrecipitationTile extends PoiTile {
  /** mm */
  precip: (number | null)[];
  /** Present weather as airports write it, such as `-RA`. */
  wx_icon: (string | null)[];
}

class PrecipitationPoi extends StationsPoi<PrecipitationTile> {
  override columns = ['precip', 'wx_icon'] as const;

  override isDisplayed({ precip, wx_icon }: PrecipitationTile, row: number): boolean {
    return precip[row] != null || findPrecipitationKind(wx_icon[row]) !== undefined;
  }

  override updateElement(marker: HTMLElement, tile: PrecipitationTile, row: number): void {
    const kind = findPrecipitationKind(tile.wx_icon[row]);
    // A recognised kind takes its amount from the weather text, even beside a measurement. Without
    // a kind, `isDisplayed` has required a measured value, which the `!` relies on.
    const amount = kind ? estimateAmount(tile.wx_icon[row]!) : tile.precip[row]!;
    setPill(marker, kind ?? overlays.rain.convertNumber(amount), colors.rain.colorDark(amount, 20));
  }
}

export const precip = new PrecipitationPoi('precip', false);

/*
 * Shows air quality stations as coloured pills with their index, and a popup for an observation
 * with a valid index. The tile's column fills the pills, while the popup depends on the
 * observation.
 */
import { colors, utils } from '@kovraCore';
import { isValidAqi } from '../../shared/places/aqi/index';
import type { Observation } from '../../shared/places/observation/index';
import AirQualityPopup from '../popups/AirQualityPopup.svelte';
import { setPill } from '../markers/setPill';
import { TiledPoi } from '../base/TiledPoi';
import type { PoiTile } from '../markers/TiledPoiLayer';

interface AirQualityTile extends PoiTile {
  aqi: unknown[];
}

class AirQualityPoi extends TiledPoi<AirQualityTile, Observation> {
  override columns = ['aqi'] as const;
  override pluginIdent = 'station' as const;
  override popup = AirQualityPopup;
  override lastsMs = utils.tsHour;

  override hasPopup({ aqi }: Observation): boolean {
    return isValidAqi(aqi);
  }

  override updateElement(marker: HTMLElement, { aqi }: AirQualityTile, row: number): void {
    const index = aqi[row];
    // Tile values are unchecked, so an invalid one gets no pill here. The valid index serves as
    // both the text and the source of the colour.
    if (isValidAqi(index)) setPill(marker, index, colors.aqi.colorDark(index, 50));
  }
}

export const airq = new AirQualityPoi('airq');

/*
 * Draws the trip's temperatures with the shared airgram, but replaces its wind by the barbs that
 * the other flight charts use.
 */
import { Color } from '@kovraCore';
import { AirgramRenderer } from '../../../shared/forecast/forecast-table/index';
import { tempFillStops, type ImageMaker } from '../../../shared/forecast/image-renderers/index';
import { readField } from '../../model/forecastRecord';
import type { Chart } from '../createChart';
import { paintWindBarbs } from './paintWindBarbs';

const airgramColor = new Color({ ident: 'airgramColor', default: tempFillStops });

const barbLevels = [1000, 950, 900, 850, 800, 700, 600, 500, 400, 300, 200];
/**
 * 925 and 150 hPa add temperatures without barbs.
 */
const temperatureLevels = [...barbLevels, 925, 150].map((level) => `${level}h`);

/** The airgram of a point's forecast with places for columns, and barbs in the frame of the trip. */
export class RouteAirgramRenderer extends AirgramRenderer {
  override colors = airgramColor;

  constructor(
    canvas: ImageMaker,
    private readonly chart: Chart,
  ) {
    super(canvas);
  }

  paint(): void {
    // Levels without any values are dropped here, so `render` gets only those that the forecast
    // has.
    const columns = temperatureLevels
      .map((level) => [`temp-${level}`, readField(this.chart.forecast!, `temp-${level}`)] as const)
      .filter(([, values]) => values.length);
    this.setLevels(temperatureLevels).render(Object.fromEntries(columns));
  }

  protected override renderWind(): void {
    // The height comes from the airgram's own scale, as `getLevelY` would place the level by the
    // altitudes of the cross-sections.
    for (const level of barbLevels)
      paintWindBarbs(this.ctx, this.chart, level, this.getY(`${level}h`, this.h));
  }
}

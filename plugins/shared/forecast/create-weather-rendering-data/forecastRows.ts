/*
 * Builds the rows that forecast tables pick by ident, and adds up their heights. The base class
 * walks a row's column, converts each value to the user's unit, asks renderTD for the content and
 * adds colours and classes. Rows with content of their own either override renderTD in a subclass
 * or pass a function for it; both get the raw value, the converted one, all columns and the index,
 * from which they read further columns. The rows are created once, when the module loads, and
 * shared by all tables.
 */
import { format, metrics, products, rootScope, trans, utils } from '@kovraCore';
import { glyphs } from '../../ui/glyph/index';
import { describeIcon } from '../weather-words/index';
import { ForecastRow, readNumber, type ForecastRowOptions } from './ForecastRow';
import type { ForecastColumns } from './PointForecastResponse';
import { scaleTablePx } from './tableScale';
import type { RenderingOptions } from './WeatherRenderingData';

const { t } = trans;

/** Stands for a sky without a cloud base. */
const noCloudBase = 100_000;

/**
 * The text enters the markup unescaped; the callers here pass numbers, units and fixed marks.
 */
const small = (text: string | number) => `<small>${text}</small>`;

/**
 * The glyph means nothing when read aloud, so the element poses as an image named after the
 * direction. The name is escaped because it stands in an attribute.
 */
function arrow(glyph: string, degrees: number): string {
  const name = utils.sanitizeHTML(format.getDirFunction()(degrees));
  const style = `transform:rotate(${degrees}deg)`;
  return `<i class="iconfont" role="img" aria-label="${name}" style="${style}">${glyph}</i>`;
}

/** Nothing where the direction is not known: an arrow would tell of one. */
function windArrow(data: ForecastColumns, name: string, index: number): string {
  const degrees = readNumber(data[name], index);
  // Only null counts as unknown; 0 is a direction and gets its arrow.
  return degrees === null ? '' : arrow(glyphs.waveArrow, degrees);
}

/**
 * Shows the wind with the gust in small type behind it. The base class converts the row's own
 * column only, so the gust is converted here: 10 and 15 m/s in knots give 19 and a small 29. A
 * gust that is missing or not finite becomes a dash, while the wind still shows.
 */
class WindGustRow extends ForecastRow {
  override renderTD(_value: number, wind: number, data: ForecastColumns, index: number): string {
    const gust = readNumber(data.windGust, index);
    const gustText = gust !== null && Number.isFinite(gust) ? this.convert(gust) : '-';
    return `${windArrow(data, 'windDir', index)}${wind}${small(gustText)}`;
  }
}

/**
 * Puts an arrow before the value. The direction comes from the column named like the row's own
 * with Dir appended, such as wavesDir for waves, so a row of this class needs a propName.
 */
class DirectionArrowRow extends ForecastRow {
  override renderTD(_value: number, converted: number, data: ForecastColumns, index: number): string {
    return `${windArrow(data, `${this.propName}Dir`, index)}${converted}`;
  }
}

class WeatherIconRow extends ForecastRow {
  constructor(options: ForecastRowOptions) {
    // The fixed options follow the spread and so win over those of the caller. The name is set
    // even though the legend is hidden, as spokenName still uses it.
    super({ ...options, propName: 'icon', displayLegend: false, legendName: () => t.POI_FCST });
  }

  override renderTD(icon: number, _converted: number, data: ForecastColumns, index: number): string {
    // Without the column the value is 1, which counts as day. Otherwise the sign matters: 0.7 and
    // -0.2 are night, 0.3 and -0.8 are day.
    const isDay = readNumber(data.isDay, index) ?? 1;
    const moonPhase = readNumber(data.moonPhase, index);
    // The picture follows the greater part of the column.
    const isNight = (isDay > 0.5 && isDay < 1) || (isDay > -0.5 && isDay <= 0);
    // The night picture needs a moon phase, as in 1_night_3; when the phase is unknown, the day
    // picture serves at night too.
    const name = isNight && moonPhase !== null ? `${icon}_night_${moonPhase}` : icon;
    const path = (folder: string) => `${rootScope.iconsDir}/${folder}/${name}.png`;
    // Screens with a high pixel density take the second picture, at the same size of 25 px.
    const sources = `src="${path('png_25px')}" srcset="${path('png_25@2x')} 2x"`;
    const words = utils.sanitizeHTML(describeIcon(icon));
    return `<img ${sources} alt="${words}" width="25" height="25" draggable="false">`;
  }
}

/**
 * Shows a sign where there is no cloud base. The base class leaves cells without a value empty, so
 * each gap first gets a very high altitude that renderTD then recognises.
 */
class CloudBaseRow extends ForecastRow {
  override renderTableRow(data: ForecastColumns, options: Partial<RenderingOptions>): string {
    const column = data.cloudBase;
    // This writes into the given data: whoever reads the column afterwards finds 100,000 in place
    // of null. Another run changes nothing more.
    column?.forEach((_, index) => (column[index] = readNumber(column, index) ?? noCloudBase));
    return super.renderTableRow(data, options);
  }

  override renderTD(_value: number, altitude: number): string {
    if (altitude > 50_000) return '--';
    return altitude > 10_000 ? `${Math.floor(altitude / 1000)}k` : String(altitude);
  }
}

/**
 * Gives the rows of pollutants and pollen one height and one class, whatever the caller passes;
 * each brings its own column, unit and colours.
 */
class AirQualityRow extends ForecastRow {
  constructor(options: ForecastRowOptions) {
    super({ ...options, height: 16, classIdent: 'airq' });
  }
}

/**
 * Draws the hours as column headers. Rows built from it differ in ident and day separator but
 * share the class hour, and with it their look.
 */
class HourRow extends ForecastRow {
  constructor(options: ForecastRowOptions) {
    super({
      ...options,
      height: 23,
      propName: 'hour',
      classIdent: 'hour',
      legendIcon: glyphs.hours,
      legendName: () => t.D_HOURS,
      namesColumns: true,
    });
  }

  override renderTD(hour: number): string {
    // The base class sets this option at the start of each rendering, so a changed hour format
    // shows once the row is rendered again.
    if (!this.options.is12hFormat) return String(hour);
    // 12 gives 23 % 12 + 1 = 12 and 23 gives 34 % 12 + 1 = 11. Midnight skips the sum and stays 0.
    return `${hour && ((hour + 11) % 12) + 1}${small(hour < 12 ? 'AM' : 'PM')}`;
  }
}

const inDegrees = (_value: number, converted: number) => `${converted}°`;

/**
 * A plain function and no arrow function: it is called as a method of the row, whose convert it
 * needs for the dew point. When that is missing, the temperature stands alone.
 */
function tempWithDewPoint(
  this: ForecastRow,
  _value: number,
  temperature: number,
  data: ForecastColumns,
  index: number,
): string {
  const dewPoint = readNumber(data.dewPoint, index);
  return `${temperature}°${dewPoint === null ? '' : small(`${this.convert(dewPoint)}°`)}`;
}

/**
 * The limit itself is not rounded: with a limit of 5, 5 stays and 7.6 becomes 8.
 */
const roundAbove = (limit: number, value: number) => (value > limit ? Math.round(value) : value);

function rainOrSnow(total: number, rain: number, data: ForecastColumns, index: number): string {
  const snow = readNumber(data.precipSnowAmount, index) ?? 0;
  // More than half of the total must be snow: 1.5 of 2 is, 1 of 2 still counts as rain.
  if (total !== 0 && snow > total - snow) {
    const { snow: metric } = metrics;
    // The whole total is converted as snow, not just the snowy part, so 2 mm with 1.5 of snow read
    // 2 cm.
    const amount = roundAbove(1, metric.convertNumber(total));
    return amount ? `<span class="snow">${amount}${small(metric.metric)}</span>` : '';
  }
  // The limit applies to the base unit, the second test to the converted value, which may round to
  // 0 in a coarse unit such as inches.
  return total > 0.1 && rain ? String(roundAbove(5, rain)) : '';
}

/**
 * A table finds its rows by ident, so the order here does not decide how they appear. Idents must
 * be unique, or the later row replaces the earlier one in forecastRows.
 */
const rows: ForecastRow[] = [
  new HourRow({ ident: 'hour' }),
  new HourRow({ ident: 'hourNoSeparator', displayDaySeparator: false }),
  new ForecastRow({
    ident: 'hourZulu',
    propName: 'ts',
    namesColumns: true,
    // The column holds times in ms, of which the UTC hour shows in two digits, whatever the
    // place's clock says.
    renderTD: (ts) => `${utils.pad(new Date(ts).getUTCHours())}Z`,
  }),
  new WeatherIconRow({ ident: 'icon', height: 30 }),
  new WeatherIconRow({ ident: 'iconSmall', height: 20 }),
  new ForecastRow({
    ident: 'temp',
    propName: 'temperature',
    metric: 'temp',
    height: 22,
    legendName: () => t.TEMP,
    renderTD: inDegrees,
  }),
  new ForecastRow({
    ident: 'feelTemp',
    propName: 'feelTemperature',
    metric: 'temp',
    legendName: () => t.FEEL_TEMP,
    renderTD: inDegrees,
  }),
  new ForecastRow({
    ident: 'tempCombined',
    propName: 'temperature',
    metric: 'temp',
    height: 32,
    // The two lines of the legend match the two values in the cell.
    legendName: () => `${t.TEMP}\n${t.DEW_POINT}`,
    renderTD: tempWithDewPoint,
  }),
  new ForecastRow({
    ident: 'airTemp',
    metric: 'temp',
    chartHeight: rootScope.isMobile ? 300 : 350,
    legendName: () => t.TEMP,
    acceptNullValues: true,
  }),
  new ForecastRow({
    ident: 'wind',
    propName: 'wind',
    metric: 'wind',
    colors: 'windDetail',
    height: 20,
    legendName: () => t.WIND,
  }),
  new WindGustRow({
    ident: 'windCombined',
    propName: 'wind',
    metric: 'wind',
    colors: 'windDetail',
    height: 30,
    legendName: () => `${t.WIND}\n${t.GUST}`,
  }),
  new DirectionArrowRow({
    ident: 'windAndDirection',
    propName: 'wind',
    metric: 'wind',
    colors: 'windDetail',
    height: 20,
    classIdent: 'windCombined',
    legendName: () => t.WIND,
  }),
  new ForecastRow({
    ident: 'gust',
    propName: 'windGust',
    metric: 'wind',
    colors: 'windDetail',
    height: 16,
    legendName: () => t.GUST,
  }),
  new ForecastRow({
    ident: 'windDir',
    propName: 'windDir',
    height: 20,
    legendName: () => t.WIND_DIR,
    legendIcon: glyphs.windsock,
    // The row's own column is the direction here, so no second column is read. Missing values do
    // not get this far, as the base class leaves their cells empty.
    renderTD: (degrees) => arrow(glyphs.arrowDown, degrees),
  }),
  new ForecastRow({
    ident: 'rain',
    propName: 'precipAmount',
    metric: 'rain',
    height: 22,
    legendName: () => t.JUST_RAIN,
    renderTD: rainOrSnow,
  }),
  new ForecastRow({
    ident: 'rainClouds',
    propName: 'precipAmount',
    metric: 'rain',
    height: rootScope.isMobile ? 120 : 140,
    legendName: () => t.CLOUDS,
    yieldRenderingToParent: true,
  }),
  new CloudBaseRow({
    ident: 'cbase',
    propName: 'cloudBase',
    metric: 'altitude',
    colors: 'altitudeDetail',
    height: 16,
    legendName: () => t.CLOUD_ALT,
  }),
  new DirectionArrowRow({
    ident: 'waves',
    propName: 'waves',
    metric: 'waves',
    colors: 'wavesDetail',
    height: 22,
    legendName: () => t.WAVES,
  }),
  new DirectionArrowRow({
    ident: 'swell1',
    propName: 'swell1',
    metric: 'waves',
    colors: 'wavesDetail',
    height: 22,
    legendName: () => t.SWELL1,
  }),
  new ForecastRow({
    ident: 'wavesPower',
    propName: 'wavesPower',
    metric: 'wavePower',
    colors: 'wavePowerDetail',
    height: 20,
    legendName: () => t.WAVE_POWER,
  }),
  new ForecastRow({
    ident: 'swell1Period',
    propName: 'swell1Period',
    metric: 'period',
    colors: 'periodDetail',
    height: 20,
    legendName: () => t.SWELLPER,
  }),
  new ForecastRow({
    ident: 'tides',
    height: 60,
    legendName: () => t.TIDES,
    yieldRenderingToParent: true,
  }),
  new ForecastRow({
    ident: 'capAlerts',
    height: 20,
    legendName: () => t.WARNINGS,
    legendIcon: glyphs.warning,
    yieldRenderingToParent: true,
  }),
  new ForecastRow({
    ident: 'myAlerts',
    height: 14,
    legendName: () => t.MY_ALERTS,
    yieldRenderingToParent: true,
  }),
  new ForecastRow({
    ident: 'aqiIcons',
    height: 50,
    legendName: () => t.AQI,
    legendIcon: glyphs.pollution,
    yieldRenderingToParent: true,
    displayDaySeparator: false,
  }),
  new ForecastRow({
    ident: 'aqi',
    propName: 'aqiUs',
    metric: 'aqi',
    height: 20,
    classIdent: 'airq',
    displayDaySeparator: false,
  }),
  new AirQualityRow({
    ident: 'pm2p5',
    propName: 'pm2p5',
    metric: 'pm2p5',
    colors: 'pmDetail',
    legendName: () => 'PM2.5',
    legendNameMinified: () => 'PM2.5',
  }),
  new AirQualityRow({
    ident: 'pm10',
    propName: 'pm10',
    // The same unit as that of the finer dust.
    metric: 'pm2p5',
    colors: 'pmDetail',
    legendName: () => 'PM10',
    legendNameMinified: () => 'PM10',
  }),
  new AirQualityRow({
    ident: 'dust',
    propName: 'chemsDustsm',
    metric: 'dust',
    colors: 'dustDetail',
    legendName: () => t.DUSTSM,
    legendNameMinified: () => t.DUSTSM_SHORT,
  }),
  new AirQualityRow({
    ident: 'cosc',
    propName: 'chemsCosc',
    metric: 'cosc',
    colors: 'coscDetail',
    legendName: () => 'CO',
    legendNameMinified: () => 'CO',
  }),
  new AirQualityRow({
    ident: 'no2',
    propName: 'no2',
    metric: 'no2',
    colors: 'no2Detail',
    legendName: () => 'NO₂',
    legendNameMinified: () => 'NO₂',
  }),
  new AirQualityRow({
    ident: 'so2',
    propName: 'chemsSo2sm',
    metric: 'so2',
    colors: 'so2Detail',
    legendName: () => 'SO₂',
    legendNameMinified: () => 'SO₂',
  }),
  new ForecastRow({ ident: 'precipTypeInfo', height: 15, yieldRenderingToParent: true }),
  ...Object.entries(rootScope.pollenProducts).map(
    ([ident, { title, titleShort }]) =>
      new AirQualityRow({
        ident,
        propName: ident,
        metric: 'pollen',
        colors: 'pollenDetail',
        // The product's key serves as ident and as column name alike, while its titles are keys
        // into the translations.
        legendName: () => t[title],
        legendNameMinified: () => t[titleShort],
      }),
  ),
  ...rootScope.airPointProducts.map((model) => {
    // A product without a name of its own goes by its ident.
    const { modelName = model, modelResolution } = products[model];
    // Each model gets its own row, told apart by the ident, although all of them read a column
    // called wind.
    return new WindGustRow({
      ident: `modelAndWind/${model}`,
      propName: 'wind',
      metric: 'wind',
      colors: 'windDetail',
      height: 30,
      classIdent: 'windCombined',
      model,
      modelName,
      // The no-break space keeps the name and the resolution on one line.
      legendName: () => (modelResolution ? `${modelName}\u00a0${modelResolution}km` : modelName),
      yieldRenderingToParent: true,
    });
  }),
];

/** Every row that a forecast table can show, by ident. */
export const forecastRows: Readonly<Partial<Record<string, ForecastRow>>> = Object.fromEntries(
  rows.map((row) => [row.ident, row]),
);

/** Height of the row of days above all others. */
export const dayHeaderHeight = scaleTablePx(28);

/**
 * An ident without a row adds nothing to the height.
 */
const sumHeights = (idents: readonly string[]) =>
  idents.reduce((sum, ident) => sum + (forecastRows[ident]?.height ?? 0), 0);

/** Height of a table with these rows, its row of days included. */
export function getRowsHeight(rowIdents: readonly string[]): number {
  return sumHeights(rowIdents) + dayHeaderHeight;
}

/** Where a row begins below the row of days; the end of all rows when it is not among them. */
export function getRowOffset(ident: string, rowIdents: readonly string[]): number {
  // With the rows hour, icon and temp at the usual text size, temp begins at 23 + 30 = 53, and an
  // ident outside the list gets 75. The row of days is not part of the sum, unlike in
  // getRowsHeight.
  const position = rowIdents.indexOf(ident);
  return sumHeights(position < 0 ? rowIdents : rowIdents.slice(0, position));
}

/*
 * Draws the background and charts of one forecast table onto a single canvas. An `ImageMaker`
 * sizes the canvas, and the charts built from it share its context and columns. The display
 * decides which charts follow the day and night background, and `draw` gives each one its height
 * and vertical place. Later charts paint over earlier ones, so the order of calls matters.
 */
import {
  dayHeaderHeight,
  forecastRows,
  getRowOffset,
  type ForecastDataType,
} from '../create-weather-rendering-data/index';
import {
  AqiCurveRenderer,
  DayNightRenderer,
  ImageMaker,
  TemperatureCurveRenderer,
} from '../image-renderers/index';
import { PrecipBarsRenderer } from './PrecipBarsRenderer';
import { PressureCurveRenderer } from './PressureCurveRenderer';
import type { TableParams } from './TableParams';
import { TableRainRenderer } from './TableRainRenderer';
import { TempDewPointRenderer } from './TempDewPointRenderer';
import { AirgramRenderer } from './AirgramRenderer';
import { CloudsRenderer } from './CloudsRenderer';

const dataTypes: Record<TableParams['options']['display'], ForecastDataType> = {
  table: 'forecast',
  wind: 'forecast',
  meteogram: 'meteogram',
  airgram: 'airgram',
  waves: 'waves',
  airq: 'airq',
};

/** The temperature's chart reaches this far into the row below it. */
const overlapPx = 3;

/** The pressure's chart leaves this much of the clouds' free above and below. */
const pressureInsetPx = 15;

/** Draws the charts that lie under a table's cells. Data of another display leave the canvas as it is. */
export function renderTableCanvas(canvas: HTMLCanvasElement, params: TableParams): void {
  const { rows, options, dataPayload, tableHeight, header } = params;
  const { display } = options;
  if (dataPayload.dataType !== dataTypes[display]) return;

  // Hourly data are preferred where there are any. Three of their columns take the width of one
  // table column, so 30 px become 10 px each.
  const fine = dataPayload.highResolution1hData;
  const { data } = fine ?? dataPayload;
  const tdWidth = options.tdWidth || dataPayload.tdWidth;
  const columns = data.hour.length;
  // `ImageMaker` throws when it is given no columns, so an empty table has to stop here.
  if (!columns) return;
  const maker = new ImageMaker(canvas, columns, fine ? tdWidth / 3 : tdWidth, tableHeight - dayHeaderHeight);
  const { lastReliableDataTs } = dataPayload;
  // Index of the last reliable column. It is -1 if there is no such time or no column has exactly
  // that time, and then nothing is cut off.
  const cut = lastReliableDataTs === undefined ? -1 : data.ts.indexOf(lastReliableDataTs);

  const getHeight = (ident: string) => forecastRows[ident]!.height;
  /** Moves a chart to its place, lets it draw and goes back to the top. */
  const draw = <Chart extends ImageMaker>(
    chart: Chart,
    top: number,
    height: number,
    render: (chart: Chart) => void,
  ) => {
    // The height belongs to this chart alone, but the offset moves the shared context and adds to
    // earlier moves. Without the reset in `finally`, a chart that throws would leave all later
    // ones displaced.
    chart.setHeight(height).setOffset(top);
    try {
      render(chart);
    } finally {
      chart.resetCanvas();
    }
  };
  // The values before the last reliable column, without that column itself. A series that is
  // missing becomes an empty list.
  const beforeCut = (name: string) => (cut < 0 ? (data[name] ?? []) : (data[name] ?? []).slice(0, cut));

  function drawTemperature() {
    const windRow = ['windCombined', 'windAndDirection', 'wind'].find((ident) => rows.includes(ident));
    const top = windRow ? getRowOffset(windRow, rows) : 0;
    // The space above the wind row is the chart's room. With no wind row, or with wind as the very
    // first row, there is none and nothing is drawn.
    if (!top || !data.temperature) return;
    const { temperature, dewPoint } = data;
    if (display === 'meteogram' && dewPoint) {
      const until = cut < 0 ? undefined : cut;
      draw(new TempDewPointRenderer(maker), 0, top + overlapPx, (chart) =>
        chart.render(temperature, dewPoint, 1, until),
      );
    } else {
      draw(new TemperatureCurveRenderer(maker), 0, top + overlapPx, (chart) => chart.render(temperature));
    }
  }

  // Clouds come first, then the pressure curve, then the bars. The altitude names are left until
  // both other charts have been drawn, because they take the labels of those into account.
  function drawSky() {
    if (!rows.includes('rainClouds')) return;
    const top = getRowOffset('rainClouds', rows);
    const height = getHeight('rainClouds');
    const clouds = new CloudsRenderer(maker);
    const bars = new PrecipBarsRenderer(maker);
    const pressure = new PressureCurveRenderer(maker);
    draw(clouds, top, height, (chart) =>
      chart
        .setElevation(header.elevation)
        .setLevels(header.availableLevels ?? [])
        .setLastReliableDataTs(lastReliableDataTs)
        .render(data),
    );
    draw(pressure, top + pressureInsetPx, height - 2 * pressureInsetPx, (chart) =>
      chart.render(beforeCut('pressure')),
    );
    draw(bars, top, height, (chart) =>
      chart.render(
        {
          precipAmount: beforeCut('precipAmount'),
          precipSnowAmount: beforeCut('precipSnowAmount'),
          precipConvectiveAmount: beforeCut('precipConvectiveAmount'),
          precipType: beforeCut('precipType'),
        },
        fine !== undefined,
      ),
    );
    // The pressure chart measures from its own top, 15 px below that of the clouds. A label at y =
    // 10 there is at y = 25 for the clouds' chart.
    const pressureLabels = pressure.labels.map(({ x, y }) => ({ x, y: y + pressureInsetPx }));
    draw(clouds, top, height, (chart) => chart.drawAltitudeNames([...bars.labels, ...pressureLabels]));
  }

  // The background goes first because it fills every column over the full height and would hide
  // anything drawn before it.
  new DayNightRenderer(maker).render({ isDay: data.isDay });
  if (display === 'table') {
    drawTemperature();
    if (rows.includes('rain')) {
      // The rain chart is 30 px high and stands on the bottom edge of its row, whatever the height
      // of that row.
      const bottom = getRowOffset('rain', rows) + getHeight('rain');
      draw(new TableRainRenderer(maker), bottom - 30, 30, (chart) =>
        chart.render({ precipAmount: data.precipAmount }),
      );
    }
  } else if (display === 'airq') {
    const height = getHeight('hour') + getHeight('aqiIcons') + getHeight('aqi') + 5;
    draw(new AqiCurveRenderer(maker), 0, height, (chart) => chart.render(data.aqiUs ?? []));
  } else if (display === 'waves') {
    drawTemperature();
  } else if (display === 'meteogram') {
    drawTemperature();
    drawSky();
  } else if (display === 'airgram') {
    draw(new AirgramRenderer(maker), getRowOffset('airTemp', rows), getHeight('airTemp'), (chart) =>
      chart.setLevels(header.availableLevels ?? []).render(data),
    );
    drawSky();
  }
}

import { metrics, rootScope, store, utils, type Color, type Metric, type MetricIdent } from '@kovraCore';
import { additionalColors, type AdditionalColorIdent } from '../../map/additional-colors/index';
import { followUnits } from '../../state/live-metric/index';
import type { Column, ForecastColumns } from './PointForecastResponse';
import { scaleTablePx } from './tableScale';
import type { RenderingOptions } from './WeatherRenderingData';

export interface ForecastRowOptions {
  ident: string;
  /** Column that the row shows; none where something else draws the content. */
  propName?: string;
  /** Without one the values show as they are. */
  metric?: MetricIdent;
  colors?: AdditionalColorIdent;
  /** In px at the usual text size. */
  height?: number;
  /** Of a row that is a chart, whose room does not follow the text size. */
  chartHeight?: number;
  /** The ident, unless rows share their look. */
  classIdent?: string;
  /** Texts are read late: tables of translations load after this module. */
  legendName?: () => string;
  legendNameMinified?: () => string;
  legendIcon?: string;
  model?: string;
  modelName?: string;
  yieldRenderingToParent?: boolean;
  acceptNullValues?: boolean;
  displayLegend?: boolean;
  displayDaySeparator?: boolean;
  /** The cells name their columns. */
  namesColumns?: boolean;
  renderTD?: ForecastRow['renderTD'];
}

type CellOptions = Partial<RenderingOptions> & { is12hFormat: boolean };

export const isMissing = (value: unknown): boolean => value == null || Number.isNaN(value);

/** The column's value as a number, or null. */
export function readNumber(column: Column | undefined, index: number): number | null {
  const value = Number(column?.[index] ?? NaN);
  return Number.isNaN(value) ? null : value;
}

/** Column that names the model which takes over at one of its entries, and holds nothing else. */
function getMergedModelNames(data: Record<string, unknown>, rowIdent: string): (string | null)[] | undefined {
  return data[`${rowIdent}:mergedModelName`] as (string | null)[] | undefined;
}

function isDayEnd(hours: Column, index: number): boolean {
  const [hour, next] = [readNumber(hours, index), readNumber(hours, index + 1)];
  return hour !== null && next !== null && next < hour;
}

/** A row of forecast tables: what it shows, how high it is and how its cells look. */
export class ForecastRow {
  readonly ident: string;
  readonly propName: string | undefined;
  readonly metricObj: Metric | undefined;
  readonly height: number;
  readonly classIdent: string;
  /** The legend lets the user change the unit. */
  readonly hasMoreUnits: boolean;
  readonly legendIcon: string | undefined;
  readonly model: string | undefined;
  readonly modelName: string | undefined;
  /** The row has no cells of its own: the table's owner fills it. */
  readonly yieldRenderingToParent: boolean;
  readonly acceptNullValues: boolean;
  readonly displayLegend: boolean;
  readonly displayDaySeparator: boolean;
  private readonly namesColumns: boolean;
  /** Those of the rendering that runs. */
  options: CellOptions = { is12hFormat: false };
  private readonly colors: Color | undefined;
  private readonly getLegendName: () => string;
  private readonly getLegendNameMinified: (() => string) | undefined;

  constructor(options: ForecastRowOptions) {
    this.ident = options.ident;
    this.propName = options.propName;
    this.metricObj = options.metric && metrics[options.metric];
    this.height = options.chartHeight ?? scaleTablePx(options.height ?? 18);
    this.classIdent = options.classIdent ?? options.ident;
    this.hasMoreUnits = (this.metricObj?.howManyMetrics() ?? 0) > 1;
    this.legendIcon = options.legendIcon;
    this.model = options.model;
    this.modelName = options.modelName;
    this.yieldRenderingToParent = options.yieldRenderingToParent ?? false;
    this.acceptNullValues = options.acceptNullValues ?? false;
    this.displayLegend = options.displayLegend ?? true;
    this.displayDaySeparator = options.displayDaySeparator ?? true;
    this.namesColumns = options.namesColumns ?? false;
    this.colors = options.colors && additionalColors[options.colors];
    this.getLegendName = options.legendName ?? (() => '');
    this.getLegendNameMinified = options.legendNameMinified;
    if (options.renderTD) this.renderTD = options.renderTD;
  }

  /** May hold two lines, with a line feed between them. */
  get legendName(): string {
    return this.getLegendName();
  }

  get legendNameMinified(): string | undefined {
    return this.getLegendNameMinified?.();
  }

  /** Name and unit in one line, for those who can't see the legend; its reader runs again for another unit. */
  get spokenName(): string {
    followUnits();
    const unit = this.metricObj?.metric ?? '';
    return `${this.legendName.replace('\n', ', ')} ${unit}`.trim();
  }

  /** The value in the unit that the user has chosen. */
  convert(value: number): number {
    return this.metricObj ? this.metricObj.convertNumber(value) : value;
  }

  /** The colour of a value in its base unit. */
  colorize(value: number): string | undefined {
    return this.colors?.color(value);
  }

  /** Markup of all cells of the row, one for each column. */
  renderTableRow(data: ForecastColumns, options: Partial<RenderingOptions>): string {
    this.options = { ...options, is12hFormat: store.get('hourFormat') === '12h' };
    const column = this.propName ? (data[this.propName] ?? []) : [];
    const modelNames = getMergedModelNames(data, this.ident);
    let markup = '';
    for (let index = 0; index < column.length; index++) {
      markup += this.renderCell(column, index, data, modelNames?.[index]);
    }
    return markup;
  }

  /** Content of one cell; a row may bring its own. */
  renderTD(_value: number, converted: number, _data: ForecastColumns, _index: number): string {
    return String(converted);
  }

  /**
   * The cell's background: its own colour in the middle, at each edge that of the mean with the neighbour, so
   * that the row reads as one band.
   */
  get3colors(value: number, values: Column, index: number): string | undefined {
    const color = this.colorize(value);
    if (!color) return undefined;
    const edge = (neighbour: number | null) =>
      neighbour === null ? color : this.colorize((value + neighbour) / 2);
    const left = edge(readNumber(values, Math.max(index - 1, 0)));
    const right = edge(readNumber(values, Math.min(index + 1, values.length - 1)));
    if (left === color && right === color) return color;
    return `linear-gradient(to right,${left},${color},${right})`;
  }

  private renderCell(
    column: Column,
    index: number,
    data: ForecastColumns,
    modelName: string | null | undefined,
  ): string {
    const classes = [];
    if (this.displayDaySeparator && isDayEnd(data.hour, index)) classes.push('day-end');
    if (modelName) classes.push('secondary-model');
    const raw = column[index];
    const value = Number(raw);
    // A tap on a phone's table selects the column.
    let attributes = rootScope.isMobileOrTablet ? ` data-column="${index}"` : '';
    let content = '';
    if (!isMissing(raw) || this.acceptNullValues) {
      content = this.renderTD(value, this.convert(value), data, index);
      const background = isMissing(raw) ? undefined : this.get3colors(value, column, index);
      if (background) attributes += ` style="background:${background}"`;
    }
    if (classes.length) attributes += ` class="${classes.join(' ')}"`;
    if (modelName) attributes += ` data-model2="${utils.sanitizeHTML(modelName)}"`;
    return this.namesColumns
      ? `<th scope="col"${attributes}>${content}</th>`
      : `<td${attributes}>${content}</td>`;
  }
}

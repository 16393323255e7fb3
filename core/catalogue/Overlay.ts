import type { OverlayIdent } from '../foundation/page/rootScope';
import { store } from '../foundation/settings/store';
import { t, type TextKey } from '../foundation/texts/trans';
import { type Color } from './Color';
import { colors } from './colors';
import type { LayerIdent } from './layers';
import type { Legend } from './legends';
import type { Metric } from './Metric';
import { metrics } from './metrics';
import { renderLegend } from './renderLegend';

/** Turns degrees into the compass word or number that the user wants to see. */
export type DirectionFormatter = (degrees: number) => string;

/** What the pickers of map and globe tell of a point; all of it is plain text. */
export interface Reading {
  /** The value; the arguments stand around its unit. */
  write(beforeUnit: string, afterUnit?: string): string;
  /** The direction by which a flow is named, in degrees. */
  direction?: number;
  /** Where a flow comes from, for an arrow. */
  from?: number;
  /** A second line: what it is about, and how much. */
  name?: string;
  amount?: string;
}

/** What the colours on the map stand for. */
interface MapLegend {
  legend: Legend;
  color: Color;
  /** Its unit is that of the legend. */
  metric?: Metric;
}

export interface OverlayOptions {
  ident: OverlayIdent;
  /** Key of the full name. */
  trans: TextKey;
  transShort?: TextKey;
  /** There are data above the surface. */
  hasMoreLevels?: boolean;
  /** Character of the icon font. */
  icon?: string;
  /** Data layers in the order in which they are drawn. */
  layers?: readonly LayerIdent[];
  globeNotSupported?: boolean;
  /** City labels on the map: with the overlay's values, without, or none at all. */
  poiCities?: 'full' | 'markers' | 'none';
  hidePickerElevation?: boolean;
  /** Ready-made names, read in the language in use. */
  shortname?: string | (() => string);
  fullname?: string | (() => string);
  /** Icon and name of the menu group that the overlay belongs to. */
  menuIcon?: string;
  menuTrans?: TextKey;
  /** The overlay stands in the menu under that one. */
  partOf?: OverlayIdent;
  hideParticles?: boolean;
  /** Scrolling the point forecast leaves the map's time alone. */
  disableSyncWithDetail?: boolean;
  overlayMetric?: Metric;
  overlayColor?: Color;
  /** Replaces the metric's legend. */
  alternativeLegend?: Legend;
  hideFromURL?: boolean;
  promoBadge?: string;
  promoBadgeColor?: string;
  /** Name of the menu picture, when it is not that of the overlay or its group. */
  menuImage?: string;
  /** The picker adds the wind at the point. */
  windCompanionRow?: boolean;
  /** The overlay shows a range of levels instead of one. */
  usesLevelsRange?: boolean;
  createPickerHTML?: (
    this: Overlay,
    values: readonly number[],
    formatDirection: DirectionFormatter,
  ) => string;
  onClick?: (this: Overlay) => void;
}

/** An entry of the weather menu: the data layers it draws, its unit, colours, legend, names and picker bubble. */
export class Overlay {
  readonly ident: OverlayIdent;
  readonly trans: TextKey;
  readonly transShort: TextKey | undefined;
  readonly hasMoreLevels: boolean | undefined;
  readonly icon: string | undefined;
  readonly layers: readonly LayerIdent[] | undefined;
  readonly globeNotSupported: boolean | undefined;
  readonly poiCities: 'full' | 'markers' | 'none';
  readonly hidePickerElevation: boolean | undefined;
  readonly menuIcon: string | undefined;
  readonly menuTrans: TextKey | undefined;
  readonly partOf: OverlayIdent | undefined;
  readonly hideParticles: boolean | undefined;
  readonly disableSyncWithDetail: boolean;
  readonly convertValue: Metric['convertValue'];
  readonly convertNumber: Metric['convertNumber'];
  readonly setMetric: Metric['setMetric'];
  readonly cycleMetric: Metric['cycleMetric'];
  readonly listMetrics: Metric['listMetrics'];
  readonly overlayMetric: Metric | undefined;
  readonly overlayColor: Color;
  readonly alternativeLegend: Legend | undefined;
  readonly hideFromURL: boolean | undefined;
  readonly promoBadge: string | undefined;
  readonly promoBadgeColor: string | undefined;
  readonly menuImage: string | undefined;
  readonly windCompanionRow: boolean | undefined;
  readonly usesLevelsRange: boolean | undefined;
  private readonly names: Pick<OverlayOptions, 'shortname' | 'fullname'>;

  constructor(given: OverlayOptions) {
    const options = { ...this.initProperties(), ...given };
    this.ident = options.ident;
    this.trans = options.trans;
    this.transShort = options.transShort;
    this.hasMoreLevels = options.hasMoreLevels;
    this.icon = options.icon;
    this.layers = options.layers;
    this.globeNotSupported = options.globeNotSupported;
    this.poiCities = options.poiCities ?? 'full';
    this.hidePickerElevation = options.hidePickerElevation;
    this.names = { shortname: options.shortname, fullname: options.fullname };
    this.menuIcon = options.menuIcon;
    this.menuTrans = options.menuTrans;
    this.partOf = options.partOf;
    this.hideParticles = options.hideParticles;
    this.disableSyncWithDetail = options.disableSyncWithDetail ?? false;
    this.overlayMetric = options.overlayMetric;
    this.overlayColor = options.overlayColor ?? colors.fallback;
    this.alternativeLegend = options.alternativeLegend;
    this.hideFromURL = options.hideFromURL;
    this.promoBadge = options.promoBadge;
    this.promoBadgeColor = options.promoBadgeColor;
    this.menuImage = options.menuImage;
    this.windCompanionRow = options.windCompanionRow;
    this.usesLevelsRange = options.usesLevelsRange;
    if (options.createPickerHTML) this.createPickerHTML = options.createPickerHTML;
    if (options.onClick) this.onClick = options.onClick;

    const metric: Metric = this.overlayMetric ?? metrics.fallback;
    this.convertValue = metric.convertValue.bind(metric);
    this.convertNumber = metric.convertNumber.bind(metric);
    this.setMetric = metric.setMetric.bind(metric);
    this.cycleMetric = metric.cycleMetric.bind(metric);
    this.listMetrics = metric.listMetrics.bind(metric);
  }

  onClick(): void {
    // A refused change is reported by the store.
    Promise.resolve(store.set('overlay', this.ident)).catch(() => undefined);
  }

  /** None where the colours on the map tell no values. */
  get mapLegend(): MapLegend | undefined {
    const legend = this.alternativeLegend ?? this.overlayMetric?.legend;
    return legend && { legend, color: this.overlayColor, metric: this.overlayMetric };
  }

  paintLegend(element: HTMLElement): void {
    const { mapLegend } = this;
    if (mapLegend) {
      renderLegend(element, mapLegend.legend, mapLegend.color, mapLegend.metric?.metric || undefined);
    } else {
      element.innerHTML = '';
      element.style.background = 'transparent';
    }
  }

  get shortname(): string | undefined {
    return readName(this.names.shortname);
  }

  get fullname(): string | undefined {
    return readName(this.names.fullname);
  }

  getName(short = false): string {
    return t[(short && this.transShort) || this.trans] || this.ident;
  }

  getMenuImagePath(): string {
    return `/img/menu3/${this.menuImage ?? this.getMenuIdent()}.jpg`;
  }

  getMenuName(short = false): string {
    return this.menuTrans ? t[this.menuTrans] || this.ident : this.getName(short);
  }

  getMenuIdent(): OverlayIdent {
    return this.partOf ?? this.ident;
  }

  /** The meaning of the values depends on the kind of overlay. */
  read([value]: readonly number[]): Reading {
    return { write: (...aroundUnit) => this.convertValue(value, ...aroundUnit) };
  }

  /** The picker's bubble for the values that were read at a point. */
  createPickerHTML(values: readonly number[], _formatDirection: DirectionFormatter): string {
    const metric = this.overlayMetric;
    if (!metric) return '';
    const [value] = values;
    return createValueHTML(
      metric.howManyMetrics() > 1 ? convertWithUnitSpan(metric, value) : metric.convertValue(value, ' '),
    );
  }

  /** The unit in use. */
  get metric(): string {
    return this.overlayMetric?.metric ?? '';
  }

  /** Defaults that the options may replace. */
  initProperties(): Partial<OverlayOptions> {
    return { poiCities: 'full' };
  }
}

const readName = (name: string | (() => string) | undefined) => (typeof name === 'function' ? name() : name);

/** A tap on this line changes the unit. */
export const createValueHTML = (html: string): string => `<big class="picker-change-metric">${html}</big>`;

export const createSubtextHTML = (html: string): string => `<div class="picker-subtext">${html}</div>`;

/** What a picker of the map puts around a unit. */
export const unitSpan = [' <span>', '</span>'] as const;

export const convertWithUnitSpan = (metric: Metric, value: number | undefined): string =>
  metric.convertValue(value, ...unitSpan);

import { createPauses } from '../foundation/network/createPauses';
import { getHttpErrStatus, logError } from '../foundation/network/errors';
import * as http from '../foundation/network/http';
import { shapeOf } from '../foundation/network/shape';
import * as rhMessage from '../foundation/page/rhMessage';
import {
  isDesktop,
  isMobile,
  type IsolinesType,
  type LevelIdent,
  type OverlayIdent,
  type ProductIdent,
} from '../foundation/page/rootScope';
import { readWindowSize, tsMinute, tsSecond, wait } from '../foundation/utils';
import { Calendar, type Minifest } from './Calendar';
import type { DataQuality, FileSuffix } from './Layer';
import type { LayerIdent } from './layers';
import type { Polygon } from './productBounds';
import { providerPages } from './productCredits';

/** A position whose numbers may still be texts, as in an address. */
export interface LooseLatLon {
  lat: number | string;
  lon: number | string;
}

/** What a product needs to know of the map. */
export interface ViewedMap {
  getBounds(): { getNorthWest(): MapPosition; getSouthEast(): MapPosition };
  latLngToContainerPoint(position: MapPosition): { x: number; y: number };
  containerPointToLatLng(point: [x: number, y: number]): MapPosition;
}

interface MapPosition {
  lat: number;
  lng: number;
}

/** The map's view without its rim. */
export function getInnerView(map: ViewedMap): { northWest: MapPosition; southEast: MapPosition } {
  const rim = isMobile ? 0.1 : isDesktop ? 0.25 : 0.15;
  const { width, height } = readWindowSize();
  const [rimX, rimY] = [width * rim, height * rim];
  const bounds = map.getBounds();
  const first = map.latLngToContainerPoint(bounds.getNorthWest());
  const last = map.latLngToContainerPoint(bounds.getSouthEast());
  return {
    northWest: map.containerPointToLatLng([first.x + rimX, first.y + rimY]),
    southEast: map.containerPointToLatLng([last.x - rimX, last.y - rimY]),
  };
}

export interface ProductOptions {
  ident: ProductIdent;
  /** Where there are data; everywhere without it. */
  bounds?: readonly Polygon[];
  maxTileZoom?: number;
  /** Forecast time that passes in the animation for each of its milliseconds. */
  animationSpeed?: number;
  /** The same for hourly steps. */
  animationSpeed1h?: number;
  fileSuffix?: FileSuffix;
  /** The blue channel of JPEG tiles marks points without data. */
  JPGtransparency?: boolean;
  /** The alpha channel of PNG tiles marks points without data. */
  PNGtransparency?: boolean;
  dataQuality?: DataQuality;
  /** Layers that are fetched one step finer than `dataQuality`. */
  betterDataQuality?: readonly LayerIdent[];
  animation?: boolean;
  modelName?: string;
  /** Distance of the model's points in km. */
  modelResolution?: number;
  provider?: string;
  /** The provider's public page; known for the providers of the table. */
  providerUrl?: string;
  /** Name of the provider's logo among the web site's pictures. */
  providerLogoIdent?: string;
  modelDescription?: string;
  /** Minutes between two model runs. */
  interval?: number;
  /** Least length of the calendar in hours. */
  forecastSize?: number;
  /** Path of the data on the servers; made of `category` and `modelIdent` unless given. */
  directory?: string;
  category?: 'forecast' | 'analysis';
  /** Its steps stand for whole days, and are no hours for anything else. */
  isDaily?: boolean;
  modelIdent?: string;
  /** City labels may show the product's temperatures. */
  labelsTemp?: boolean;
  /** Markup that desktops show while the product is open. */
  logo?: string;
  overlays?: readonly OverlayIdent[];
  levels?: readonly LevelIdent[];
  /** Layers with fewer levels than the product has. */
  levelsOverride?: Partial<Record<LayerIdent, readonly LevelIdent[]>>;
  isolines?: readonly IsolinesType[];
  preferredProduct?: ProductIdent;
  preferredWaveProduct?: ProductIdent;
  preferredAirProduct?: ProductIdent;
  /** Address of the product's own server. */
  server?: string;
  hasMinifest?: boolean;
  hasAccumulations?: boolean;
  hideProductSwitch?: boolean;
  supportsMeteogram?: boolean;
}

/** A record and the calendar that was built from it belong together: tiles are named after both. */
export interface ModelRun {
  minifest: Minifest;
  calendar: Calendar;
}

/** What no calendar can be built from is no answer: the HTTP client must not remember it for the next minutes. */
export const minifestShape = shapeOf<Minifest>((data) => {
  try {
    return Boolean(new Calendar({ productIdent: 'ecmwf', minifest: data as Minifest, minimumHours: 0 }));
  } catch {
    return false;
  }
});

/** How long a loaded record counts as current. */
const lifetimeMs = 10 * tsMinute;
/** How long a slow server may hold up what an earlier record can answer; once, until it has answered. */
const patienceMs = tsSecond;
/** How long whoever is content with an earlier record leaves a failing server alone. */
const pauseMs = tsMinute;
/** The same while there is none, and so no weather. */
const longestFirstPauseMs = 10 * tsSecond;

/** A source of weather data: what it offers and where, and the calendar of its latest model run. */
export class Product {
  readonly bounds: readonly Polygon[] | undefined;
  minifestExpirationTime: number | undefined;
  readonly ident: ProductIdent;
  readonly maxTileZoom: number;
  readonly animationSpeed: number;
  readonly animationSpeed1h: number;
  readonly fileSuffix: FileSuffix;
  readonly JPGtransparency: boolean;
  readonly PNGtransparency: boolean;
  readonly dataQuality: DataQuality;
  readonly betterDataQuality: readonly LayerIdent[];
  readonly animation: boolean;
  /** Radar and satellite have one of their frames. */
  calendar: Pick<Calendar, 'start' | 'end' | 'refTimeTs' | 'timestamps'> | undefined;
  readonly modelName: string | undefined;
  readonly modelResolution: number | undefined;
  /** That of the radar changes with the place in view. */
  provider: string | undefined;
  readonly providerUrl: string | undefined;
  readonly providerLogoIdent: string | undefined;
  readonly modelDescription: string | undefined;
  readonly interval: number | undefined;
  readonly forecastSize: number;
  readonly directory: string;
  readonly category: 'forecast' | 'analysis' | undefined;
  readonly isDaily: boolean;
  readonly modelIdent: string | undefined;
  readonly labelsTemp: boolean;
  readonly logo: string | undefined;
  readonly overlays: readonly OverlayIdent[];
  readonly levels: readonly LevelIdent[] | undefined;
  readonly levelsOverride: Partial<Record<LayerIdent, readonly LevelIdent[]>> | undefined;
  readonly isolines: readonly IsolinesType[];
  readonly preferredProduct: ProductIdent;
  readonly preferredWaveProduct: ProductIdent;
  readonly preferredAirProduct: ProductIdent;
  minifest: Minifest | null = null;
  readonly server: string | undefined;
  readonly hasMinifest: boolean;
  readonly hasAccumulations: boolean | undefined;
  readonly hideProductSwitch: boolean;
  readonly supportsMeteogram: boolean;
  private latestRun: ModelRun | undefined;
  /** Shared by all who ask meanwhile. */
  private renewal: Promise<ModelRun> | undefined;
  /** The server has failed, or kept somebody waiting: until it answers the earlier record serves at once. */
  isServerSilent = false;
  private renewalFailedAt = -Infinity;
  /** As `renewal`, while there is no record. */
  private firstRun: Promise<ModelRun> | undefined;
  private hasFailed = false;
  private readonly pause = createPauses(undefined, longestFirstPauseMs);
  /** Ends once a server that fails again and again may be asked for the first record. */
  private rest: Promise<void> | undefined;

  constructor(options: ProductOptions) {
    const { category, modelIdent } = options;
    this.bounds = options.bounds;
    this.ident = options.ident;
    this.maxTileZoom = options.maxTileZoom ?? 10;
    this.animationSpeed = options.animationSpeed ?? 3000;
    this.animationSpeed1h = options.animationSpeed1h ?? 1000;
    this.fileSuffix = options.fileSuffix ?? 'jpg';
    this.JPGtransparency = options.JPGtransparency ?? false;
    this.PNGtransparency = options.PNGtransparency ?? false;
    this.dataQuality = options.dataQuality ?? 'normal';
    this.betterDataQuality = options.betterDataQuality ?? [];
    this.animation = options.animation ?? true;
    this.modelName = options.modelName;
    this.modelResolution = options.modelResolution;
    this.provider = options.provider;
    this.providerUrl = options.providerUrl ?? providerPages[options.provider ?? ''];
    this.providerLogoIdent = options.providerLogoIdent;
    this.modelDescription = options.modelDescription;
    this.interval = options.interval;
    this.forecastSize = options.forecastSize ?? 240;
    this.directory = options.directory ?? (category && modelIdent ? `${category}/${modelIdent}` : '');
    this.category = category;
    this.isDaily = options.isDaily ?? false;
    this.modelIdent = modelIdent;
    this.labelsTemp = options.labelsTemp ?? true;
    this.logo = options.logo;
    this.overlays = options.overlays ?? [];
    this.levels = options.levels;
    this.levelsOverride = options.levelsOverride;
    this.isolines = options.isolines ?? [];
    this.preferredProduct = options.preferredProduct ?? 'ecmwf';
    this.preferredWaveProduct = options.preferredWaveProduct ?? 'ecmwfWaves';
    this.preferredAirProduct = options.preferredAirProduct ?? 'ecmwf';
    this.server = options.server;
    this.hasMinifest = options.hasMinifest ?? true;
    this.hasAccumulations = options.hasAccumulations;
    this.hideProductSwitch = options.hideProductSwitch ?? false;
    this.supportsMeteogram = options.supportsMeteogram ?? true;
  }

  /** Reference time of the latest model run as an ISO date-time; none for products without runs. */
  async getRefTimeISOFormat(): Promise<string | undefined> {
    return (await this.getRun())?.minifest.ref;
  }

  /** The same as the ten digits that name the run's folder on the servers. */
  async getRefTime(): Promise<string | undefined> {
    const ref = await this.getRefTimeISOFormat();
    return ref?.replace(/^(\d+)-(\d+)-(\d+)T(\d+):.*$/, '$1$2$3$4');
  }

  /** `patience`: the ms for which whoever wants the newest run waits for it, though an earlier record could answer. */
  async getCalendar(patience?: number): Promise<Calendar | undefined> {
    return (await this.getRun(patience))?.calendar;
  }

  /**
   * The latest run, for whoever needs its calendar and its name: two calls may tell of two runs. None for products without
   * runs. A server that fails or is slow does not take away what an earlier record told.
   */
  async getRun(patience?: number): Promise<ModelRun | undefined> {
    if (!this.hasMinifest) return undefined;
    const known = this.latestRun;
    if (known && this.minifestExpirationTime && Date.now() < this.minifestExpirationTime) return known;

    if (!known) return (this.firstRun ??= this.loadFirstRun().finally(() => (this.firstRun = undefined)));
    const isContent = patience === undefined && this.isServerSilent;
    if (isContent && performance.now() - this.renewalFailedAt < pauseMs) return known;
    const renewal = (this.renewal ??= this.renewRun(known).finally(() => (this.renewal = undefined)));
    if (isContent) return known;
    const giveUp = async () => {
      await wait(patience ?? patienceMs);
      if (this.renewal === renewal) this.isServerSilent = true;
      return known;
    };
    return Promise.race([renewal, giveUp()]);
  }

  /** The metadata that the app works with; undefined while the product was not used. */
  get usedMinifest(): Minifest | undefined {
    return this.latestRun?.minifest;
  }

  /** Fetches the metadata of the latest model run. */
  async loadMinifest(): Promise<Minifest> {
    const url = `/metadata/v1.0/${this.directory}/minifest.json`;
    const { data } = await http.get(url, { shape: minifestShape });
    this.keepMinifest(data);
    return data;
  }

  pointIsInBounds({ lat, lon }: LooseLatLon): boolean {
    const point = [Number(lat), Number(lon)] as const;
    return !this.bounds || this.bounds.some((polygon) => this.isPointInsidePolygon(point, polygon));
  }

  /** Whether a good part of the view, not only its rim, may show the product's area. */
  boundsAreInViewport(map: ViewedMap, { northWest, southEast } = getInnerView(map)): boolean {
    if (!this.bounds) return true;
    return this.bounds.some((polygon) => {
      const lats = polygon.map(([lat]) => lat);
      const lons = polygon.map(([, lon]) => lon);
      if (Math.min(...lats) > northWest.lat || Math.max(...lats) < southEast.lat) return false;
      // The view runs on beyond the date line, where the same places have other longitudes.
      return [-360, 0, 360].some(
        (turn) => Math.min(...lons) + turn <= southEast.lng && Math.max(...lons) + turn >= northWest.lng,
      );
    });
  }

  close(): void {
    if (isDesktop && this.logo) rhMessage.clear();
  }

  open(): void {
    // The player of radar and satellite images writes there itself.
    if (this.ident !== 'radar' && this.ident !== 'satellite') rhMessage.clear();
    if (isDesktop && this.logo) rhMessage.insert(this.logo);
  }

  /** Counts the edges that a line from the point crosses. */
  isPointInsidePolygon([lat, lon]: readonly [lat: number, lon: number], polygon: Polygon): boolean {
    let isInside = false;
    polygon.forEach(([lat1, lon1], index) => {
      const [lat2, lon2] = polygon.at(index - 1)!;
      if (lon1 > lon !== lon2 > lon && lat < lat1 + ((lat2 - lat1) * (lon - lon1)) / (lon2 - lon1)) {
        isInside = !isInside;
      }
    });
    return isInside;
  }

  /** Takes a record over once a calendar could be built from it, and never one of an earlier run. */
  protected keepMinifest(minifest: Minifest): void {
    this.takeRun(minifest);
    this.minifest = this.latestRun!.minifest;
    this.minifestExpirationTime = Date.now() + lifetimeMs;
    this.isServerSilent = false;
  }

  /** The same run keeps its calendar for as long as the day lasts with which that begins. */
  private takeRun(minifest: Minifest): ModelRun {
    const known = this.latestRun;
    const isKnown =
      known?.minifest.ref === minifest.ref &&
      known.minifest.update === minifest.update &&
      known.calendar.start === Calendar.getMidnight().getTime();
    if (isKnown) return known;
    const calendar = new Calendar({ productIdent: this.ident, minifest, minimumHours: this.forecastSize });
    if (!this.latestRun || calendar.refTimeTs >= this.latestRun.calendar.refTimeTs) {
      this.latestRun = { minifest, calendar };
      this.calendar = calendar;
    }
    return this.latestRun;
  }

  /** All who lack it share the request, and after a failure the pause before the next. */
  private async loadFirstRun(): Promise<ModelRun> {
    await this.rest;
    try {
      return await this.loadRun();
    } catch (error) {
      // A single request may get lost on its way.
      if (this.hasFailed) this.rest = this.leaveInPeace(getHttpErrStatus(error));
      this.hasFailed = true;
      throw error;
    }
  }

  private async leaveInPeace(status?: number): Promise<void> {
    const listening = new AbortController();
    // It may be one on "Retry".
    const tap = new Promise((done) =>
      addEventListener('click', done, { capture: true, signal: listening.signal }),
    );
    await Promise.race([this.pause(Boolean(status)), tap]);
    listening.abort();
  }

  private async renewRun(known: ModelRun): Promise<ModelRun> {
    try {
      const run = await this.loadRun();
      this.isServerSilent = false;
      return run;
    } catch (error) {
      this.isServerSilent = true;
      this.renewalFailedAt = performance.now();
      logError('Product', `Could not renew the metadata of ${this.ident}; the earlier ones stay`, error);
      return known;
    }
  }

  private async loadRun(): Promise<ModelRun> {
    return this.takeRun(await this.loadMinifest());
  }
}

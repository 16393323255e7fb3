import { LatLng } from '../geometry/LatLng';
import { Marker } from '../markers/Marker';
import { setOptions } from '../base/options';
import { FeatureGroup } from '../overlays/FeatureGroup';
import { escapeHTML } from '../base/text';
import { findFirstFlatList } from '../vectors/latLngLists';
import { Polyline } from '../vectors/Polyline';
import { bindPopupToMembers } from './bindPopupToMembers';
import { readPair } from './readCoordinateText';
import {
  assertWellFormed,
  findElement,
  findElements,
  getText,
  mapCondensed,
  parseXML,
  readDescription,
} from './readXML';
import { splitBySpeed, type SpeedOptions, type TrackPoint } from './speedColours';
import type { FacadeEvent } from '../base/FacadeEvented';
import type { FacadeLayer } from '../base/FacadeLayer';
import type { MarkerOptions } from '../markers/Marker';
import type { PolylineOptions } from '../vectors/Polyline';

export type GPXOptions = SpeedOptions &
  Partial<PolylineOptions> & {
    /** False leaves the waypoints out. */
    display_wpt?: boolean;
  };

/** Descriptions may be long. */
const popupOptions = { maxHeight: 300 };

function readTexts(element: Element): Record<string, string> {
  const texts: Record<string, string> = {};
  for (let child = element.firstElementChild; child; child = child.nextElementSibling) {
    texts[child.localName] = getText(child);
  }
  return texts;
}

/** Empty for a point without a position. */
function readPosition(point: Element): LatLng[] {
  const pair = readPair([point.getAttribute('lon'), point.getAttribute('lat')]);
  return pair.map(([lng, lat]) => new LatLng(lat, lng));
}

function getLengthMetres(line: FacadeLayer): number {
  if (!(line instanceof Polyline)) return 0;
  const points = findFirstFlatList(line.getLatLngs()) as LatLng[];
  return points.reduce((sum, point, index) => (index ? sum + point.distanceTo(points[index - 1]!) : 0), 0);
}

/** Links of a shared file may hold scripts; only addresses of web pages pass. */
function getWebAddress(link: Element | undefined): string | undefined {
  const address = link?.getAttribute('href')?.trim() ?? '';
  return /^https?:\/\//i.test(address) ? address : undefined;
}

/** The parts of a popup before and after the length. */
function readAbout(element: Element | Document): { heading: string; link: string } {
  const { name, description } = readDescription(element, 'desc');
  const address = getWebAddress(findElement(element, 'link'));
  return {
    heading: name && `<h2>${escapeHTML(name)}</h2>${escapeHTML(description)}`,
    link: address
      ? `<p><a target="_blank" rel="noopener noreferrer" href="${escapeHTML(address)}">[...]</a></p>`
      : '',
  };
}

function formatLength(metres: number): string {
  if (!metres) return '';
  return `<p>${metres < 2000 ? `${metres.toFixed(0)} m` : `${(metres / 1000).toFixed(1)} km`}</p>`;
}

/**
 * Shows the routes, tracks and waypoints of a GPX document. Fires `addline` with the lines of each track, whose
 * list listeners may change, `addpoint` with each waypoint, and `loaded`.
 */
export class GPX extends FeatureGroup {
  static override defaultOptions = { ...FeatureGroup.defaultOptions, maxSpeed: 110, chunks: 200 };

  declare options: FacadeLayer['options'] & GPXOptions;
  _gpx?: Document;

  /** A text is an address, from which the file is loaded and shown at once; a document waits for `parse`. */
  constructor(gpx?: Document | string | null, options?: GPXOptions | null) {
    super(null, { ...GPX.defaultOptions, ...options });
    if (typeof gpx !== 'string') this._gpx = gpx ?? undefined;
    else if (gpx) this.addGPX(gpx, options ?? this.options);
  }

  parse(): this {
    if (this._gpx) this.addGPX(this._gpx);
    return this;
  }

  addGPX(gpx: Document | string, options?: GPXOptions | null, async?: boolean): this {
    if (typeof gpx === 'string') {
      void this.loadXML(gpx, (xml, given) => this.addGPX(xml, given), options, async);
      return this;
    }
    this._gpx = gpx;
    const layer = this.parseGPX(gpx, options);
    if (layer) this.addLayer(layer).fire('loaded');
    return this;
  }

  /** Without a readable file there is no call back and the layer stays as it is. */
  async loadXML(
    url: string,
    callback: (xml: Document, options?: GPXOptions | null) => void,
    options?: GPXOptions | null,
    _async?: boolean,
  ): Promise<void> {
    let xml: Document;
    try {
      const response = await fetch(url);
      if (!response.ok) throw new Error(`status ${response.status}`);
      xml = parseXML(await response.text(), 'GPX');
    } catch (error) {
      console.warn(`GPX: nothing is shown of ${url}: ${(error as Error).message}`);
      return;
    }
    callback(xml, options);
  }

  /** The layer of the whole document, or null when it holds nothing to show. */
  parseGPX(xml: Document, options?: GPXOptions | null): FacadeLayer | null {
    assertWellFormed(xml, 'GPX');
    const layers: FacadeLayer[] = [];
    // A track of many segments is searched for its texts once.
    const abouts = new Map<Element, ReturnType<typeof readAbout>>();
    const add = (layer: FacadeLayer, element: Element) => {
      layers.push(layer);
      if (layer.getPopup()) return;
      const about = abouts.get(element) ?? readAbout(element);
      abouts.set(element, about);
      const text = about.heading + formatLength(getLengthMetres(layer)) + about.link;
      if (text) bindPopupToMembers(layer, text, popupOptions);
    };

    for (const route of findElements(xml, 'rte')) {
      for (const line of this.readLines(route, 'rtept', options)) add(line, route);
    }
    for (const segment of findElements(xml, 'trkseg')) {
      // Names stand in the track, around its segments.
      const track = segment.closest('trk') ?? segment;
      for (const line of this.readLines(segment, 'trkpt', options)) add(line, track);
    }
    if (options?.display_wpt !== false) {
      for (const element of findElements(xml, 'wpt')) {
        for (const position of readPosition(element)) {
          const point = new Marker(position, options as Partial<MarkerOptions>);
          this.fire('addpoint', { point, attributes: readTexts(element) });
          add(point, element);
        }
      }
    }

    if (!layers.length) return null;
    const result = layers.length > 1 ? new FeatureGroup(layers) : layers[0]!;
    if (!layers.some((layer) => layer.getPopup())) {
      const { heading, link } = readAbout(xml);
      if (heading || link) bindPopupToMembers(result, heading + link, popupOptions);
    }
    return result;
  }

  /** Colours the tracks that are read from now on by their speed. */
  speedSplitEnable(options?: SpeedOptions): this {
    setOptions(this, options);
    return this.on('addline', this._splitBySpeed, this);
  }

  speedSplitDisable(): this {
    return this.off('addline', this._splitBySpeed, this);
  }

  _splitBySpeed(event: FacadeEvent & { line: Polyline[] }): void {
    const line = event.line.pop();
    if (line)
      event.line.push(...splitBySpeed(findFirstFlatList(line.getLatLngs()) as LatLng[], this.options));
  }

  private readLines(element: Element, pointName: string, options?: GPXOptions | null): Polyline[] {
    // The texts of long tracks take as long as all the rest, and only listeners read them.
    const hasListener = this.listens('addline');
    const points = findElements(element, pointName).flatMap(
      (element): TrackPoint[] =>
        mapCondensed(element, (lat, lng, timeMs) => {
          const point = new LatLng(lat, lng);
          return hasListener ? Object.assign(point, { timeMs }) : point;
        }) ??
        readPosition(element).map((point) =>
          hasListener ? Object.assign(point, { meta: readTexts(element) }) : point,
        ),
    );
    if (!points.length) return [];
    const line = [new Polyline(points, options)];
    this.fire('addline', { line });
    return line;
  }
}

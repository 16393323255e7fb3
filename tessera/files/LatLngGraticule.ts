/*
 * Draws a grid of degrees on one canvas that covers the view. Adding the layer and the map events
 * in getEvents lead to _reset, which moves and resizes the canvas, picks the intervals for the
 * current zoom and draws everything anew. The drawing code turns the corners of the view into
 * degrees, lists the multiples of the interval between them and converts each back to a canvas
 * position. Intervals are cached by whole zoom level, so the options are searched again only when
 * that level changes.
 */
import { DomUtil } from '../dom/DomUtil';
import { FacadeLayer, type LayerOptions } from '../base/FacadeLayer';
import { wrapNum } from '../geometry/LatLng';
import { requireMap } from '../base/requireMap';
import type { FacadeListenerMap } from '../base/FacadeEvented';
import type { PointTSR } from '../geometry/PointTSR';
import type { TesseraMap } from '../map/TesseraMap';

/** Degrees between lines from one facade zoom to another, both included. */
export interface ZoomInterval {
  start: number;
  end: number;
  interval: number;
}

export interface GraticuleOptions extends LayerOptions {
  showLabel: boolean;
  opacity: number;
  /** Line width in pixels. */
  weight: number;
  color: string;
  /** Unless set, the colour of the lines. */
  fontColor?: string;
  /** Begins with a size in pixels. */
  font: string;
  dashArray: number[];
  zoomInterval: ZoomInterval[] | { latitude?: ZoomInterval[]; longitude?: ZoomInterval[] };
  latInterval?: ZoomInterval[];
  lngInterval?: ZoomInterval[];
  /** What follows degrees of the north, south, east and west. */
  sides: [string, string, string, string];
  latFormatTickLabel?: (lat: number) => string;
  lngFormatTickLabel?: (lng: number) => string;
}

const labelGap = 10;

/** Lines stand some 100 to 200 pixels apart. */
const intervalByZoom = [
  30, 30, 30, 30, 10, 10, 5, 2, 1, 0.5, 0.2, 0.1, 0.05, 0.02, 0.01, 0.005, 0.002, 0.001,
];

/** Those between two values, and the next one beyond each: its label may still reach into the view. */
function listMultiples(interval: number, from: number, to: number): number[] {
  // An interval of 0 means that no range fits the zoom, and gives no lines.
  if (!interval || !Number.isFinite(to - from)) return [];
  // Counts in whole steps: 14.9985 to 15.0025 at 0.001 runs from step 14998 to 15003, which gives
  // six values from 14.998 to 15.003. Multiplying whole steps keeps errors from adding up along
  // the list.
  const first = Math.floor(from / interval);
  const count = Math.max(0, Math.ceil(to / interval) - first + 1);
  // Rounded, as labels would show the errors of binary fractions.
  return Array.from({ length: count }, (_, index) => Number(((first + index) * interval).toFixed(6)));
}

/** Lines of latitude and longitude with their degrees along the edges of the view. */
export class LatLngGraticule extends FacadeLayer {
  /**
   * The position in intervalByZoom serves as the zoom, from 0 to 17. The first range ends at 1
   * instead of 0, because _updateIntervals skips a range whose end is 0.
   */
  static override defaultOptions: GraticuleOptions = {
    ...FacadeLayer.defaultOptions,
    showLabel: true,
    opacity: 1,
    weight: 0.8,
    color: '#444',
    font: '12px Verdana, sans-serif',
    dashArray: [0, 0],
    zoomInterval: intervalByZoom.map((interval, zoom) => ({ start: zoom, end: Math.max(1, zoom), interval })),
    sides: ['N', 'S', 'E', 'W'],
  };

  declare options: GraticuleOptions;
  _canvas?: HTMLCanvasElement;
  _currZoom?: number;
  _currLatInterval = 0;
  _currLngInterval = 0;

  constructor(options?: Partial<GraticuleOptions> | null) {
    super({ ...LatLngGraticule.defaultOptions, ...options });
    const merged = this.options;
    // A canvas ignores a font without a family, so a bare "12px" becomes "12px Verdana".
    if (merged.font.trim().split(/\s+/).length < 2) merged.font += ' Verdana';
    merged.fontColor ??= merged.color;
    const { zoomInterval } = merged;
    // One array serves both directions. If an object names just one direction, the other borrows
    // its ranges, and an explicit latInterval or lngInterval wins over either.
    const { latitude, longitude } = Array.isArray(zoomInterval)
      ? { latitude: zoomInterval, longitude: zoomInterval }
      : zoomInterval;
    merged.latInterval ??= latitude ?? longitude;
    merged.lngInterval ??= longitude ?? latitude;
  }

  override getEvents(): FacadeListenerMap {
    return { viewreset: this._reset, move: this._reset, moveend: this._reset, zoom: this._reset };
  }

  override onAdd(map: TesseraMap): void {
    const pane = map.getPane('overlayPane');
    if (!pane) throw new Error('Overlay pane not present, cannot add LatLng graticule.');
    // The element outlives onRemove and is used again when the layer is added once more.
    this._canvas ??= DomUtil.create('canvas', 'tessera-graticule');
    this._canvas.style.opacity = String(this.options.opacity);
    pane.appendChild(this._canvas);
    this._reset();
  }

  override onRemove(): void {
    this._canvas?.remove();
  }

  setOpacity(opacity: number): this {
    this.options.opacity = opacity;
    if (this._canvas) this._canvas.style.opacity = String(opacity);
    return this;
  }

  _reset(): void {
    const canvas = this._canvas;
    if (!canvas) return;
    const map = requireMap(this, '_reset');
    const size = map.getSize();
    const scale = window.devicePixelRatio || 1;
    // Puts the canvas corner on the corner of the container, so that container points can serve as
    // drawing coordinates.
    DomUtil.setPosition(canvas, map.containerPointToLayerPoint([0, 0]));
    // Setting the size also clears the picture and resets the context, so scaling and line
    // settings have to follow it. At a pixel ratio of 2, a view of 800 by 600 gets 1600 by 1200
    // canvas pixels, while the drawing code goes on counting in 800 by 600.
    canvas.width = size.x * scale;
    canvas.height = size.y * scale;
    canvas.style.width = `${size.x}px`;
    canvas.style.height = `${size.y}px`;
    const context = canvas.getContext('2d');
    if (!context) throw new Error('Failed to create 2D canvas context for LatLngGraticule.');
    context.scale(scale, scale);
    this._updateIntervals(map);
    this._draw(map, context, size);
  }

  _updateIntervals(map: TesseraMap): void {
    // Fractions count as the level below: 5.7 uses the ranges for 5. The first range that fits
    // wins.
    const zoom = Math.floor(map.getZoom());
    if (zoom === this._currZoom) return;
    this._currZoom = zoom;
    const find = (intervals?: ZoomInterval[]) =>
      intervals?.find(({ start, end }) => end && start <= zoom && zoom <= end)?.interval ?? 0;
    this._currLatInterval = find(this.options.latInterval);
    this._currLngInterval = find(this.options.lngInterval);
  }

  private _draw(map: TesseraMap, context: CanvasRenderingContext2D, size: PointTSR): void {
    const { options } = this;
    const { x: width, y: height } = size;
    context.lineWidth = options.weight;
    context.strokeStyle = options.color;
    context.fillStyle = options.fontColor ?? options.color;
    context.font = options.font;
    // The default of two zeros leaves the lines solid.
    if (options.dashArray.some(Boolean)) context.setLineDash(options.dashArray);
    // The context returns the font in normalised form with its size in px. Fractions are cut off,
    // so 12.5px counts as 12.
    const fontSize = parseInt(/(\d+(?:\.\d+)?)px/.exec(context.font)?.[1] ?? '12', 10);
    const toCanvas = (lat: number, lng: number) =>
      map.layerPointToContainerPoint(map.latLngToLayerPoint([lat, lng]));

    const { lat: top, lng: left } = map.containerPointToLatLng([0, 0]);
    const bottom = map.containerPointToLatLng([0, height]).lat;
    let right = map.containerPointToLatLng([width, 0]).lng;
    // A view across the 180th meridian may run from 172 to -172, which would list nothing. With
    // 188 as the right edge, an interval of 10 gives 170, 180 and 190.
    if (left > 0 && right < 0) right += 360;
    // Readable on dark and light maps.
    const write = (text: string, x: number, y: number) => {
      // The shadow is confined to the text by save and restore, and drawing the text twice makes
      // it denser.
      context.save();
      context.shadowColor = 'rgb(255 255 255 / 0.9)';
      context.shadowBlur = 3 * (window.devicePixelRatio || 1);
      context.fillText(text, x, y);
      context.fillText(text, x, y);
      context.restore();
    };
    const strokeLine = (x1: number, y1: number, x2: number, y2: number) => {
      context.beginPath();
      context.moveTo(x1, y1);
      context.lineTo(x2, y2);
      context.stroke();
    };

    for (const lat of listMultiples(this._currLatInterval, bottom, top)) {
      const { y } = toCanvas(lat, left);
      const label = this._getLatLabel(lat);
      // Keeps the line clear of the labels at both ends: with a label 30 pixels wide in a view of
      // 800, it runs from 41 to 759.
      const labelWidth = options.showLabel ? context.measureText(label).width + labelGap : 0;
      strokeLine(1 + labelWidth, y, width - 1 - labelWidth, y);
      if (!options.showLabel) continue;
      // Text is placed by its baseline, so this lowers it until it is roughly centred on the line:
      // 4 pixels for a size of 12.
      const baseline = y + fontSize / 2 - 2;
      context.textAlign = 'left';
      write(label, 0, baseline);
      context.textAlign = 'right';
      write(label, width, baseline);
    }

    context.textAlign = 'center';
    for (const lng of listMultiples(this._currLngInterval, left, right)) {
      // The degrees go in unwrapped, such as 190; wrapping is left to the label.
      const { x } = toCanvas(top, lng);
      // At a font size of 12 the line runs from 22 to 18 pixels above the bottom, between the two
      // labels.
      const labelHeight = options.showLabel ? fontSize + 5 : 0;
      strokeLine(x, 5 + labelHeight, x, height - 1 - labelHeight);
      if (!options.showLabel) continue;
      const label = this._getLngLabel(lng);
      write(label, x, fontSize + 5);
      write(label, x, height - 3);
    }
  }

  _getLatLabel(lat: number): string {
    const { latFormatTickLabel, sides } = this.options;
    if (latFormatTickLabel) return latFormatTickLabel(lat);
    if (!lat) return '0';
    return lat > 0 ? `${lat}${sides[0]}` : `${-lat}${sides[1]}`;
  }

  _getLngLabel(lng: number): string {
    const { lngFormatTickLabel, sides } = this.options;
    // Wrapped before a custom formatter sees it, so 190 arrives as -170 and reads 170W by default.
    // Both 180 and -180 lie on the same meridian and get no side.
    const wrapped = wrapNum(lng, [-180, 180]);
    if (lngFormatTickLabel) return lngFormatTickLabel(wrapped);
    if (Math.abs(wrapped) === 180) return '180';
    if (!wrapped) return '0';
    return wrapped > 0 ? `${wrapped}${sides[2]}` : `${-wrapped}${sides[3]}`;
  }
}

import {
  cityLabels,
  type IsolineCentres,
  type IsolineData,
  mapUtils,
  rootScope,
  store,
  utils,
} from '@kovraCore';
import { CanvasLayer } from '@tessera';
import { type Canvas, drawIsolines, type LabelArea, type Line, overlap } from './drawIsolines';
import { smoothLine } from './smoothLine';

const toCentres = ({ value, points }: IsolineCentres, letter: 'L' | 'H') =>
  value.map((number, i) => ({
    letter,
    value: number,
    x: utils.lonDegToXUnit(points[2 * i + 1]!),
    y: utils.latDegToYUnit(points[2 * i]!),
  }));

/** Lines of equal values with their highs and lows, above everything else on the map. */
export class IsolinesLayer extends CanvasLayer {
  private data: IsolineData | null = null;
  private lines: Line[] = [];
  private centres: ReturnType<typeof toCentres> = [];
  /** Where the values stand on the canvas. */
  private labels: LabelArea[] = [];

  override _init(): void {
    this._canvas.classList.add('isolines-layer');
  }

  newData(data: IsolineData): void {
    this.data = data;
    this.lines = data.isoline.map(({ bbox: [north, east, south, west], points, value }) => ({
      curve: smoothLine(points),
      value,
      box: [
        utils.lonDegToXUnit(west),
        utils.latDegToYUnit(north),
        utils.lonDegToXUnit(east),
        utils.latDegToYUnit(south),
      ],
      color: data.colorFn(value),
    }));
    this.centres = [...toCentres(data.low, 'L'), ...toCentres(data.high, 'H')];
    this._redraw();
  }

  /** Leaves an empty map. */
  clear(): void {
    this.data = null;
    this.lines = [];
    this.centres = [];
    this._redraw();
  }

  /** Draws anew when names or buttons have come to where values stand. */
  makeRoom(): void {
    const isTaken = this.findTakenPlaces();
    if (this.labels.some(isTaken)) this._redraw();
  }

  override _draw(_zoom: number, signal: AbortSignal): void {
    const context = this._canvas.getContext('2d')!;
    const { width, height } = this._canvas;
    context.clearRect(0, 0, width, height);
    // Chromium drops a clearing that no drawing follows, and hands the former picture to the GPU.
    context.fillRect(0, 0, 1, 1);
    context.clearRect(0, 0, 1, 1);
    this.labels = [];
    const { data } = this;
    const map = this._getMap('IsolinesLayer');
    if (!data || !store.get('isolinesOn')) return;
    const { min, max } = map.getMercatorBounds();
    const world = Math.floor(min.x);
    const pixelRatio = this.getPixelRatio();
    const canvas: Canvas = {
      context,
      width,
      height,
      view: [min.x - world, min.y, max.x - world, max.y],
      zoom: map.getZoom(),
      pixelRatio,
      labelMargin: rootScope.isMobile ? 0.05 : 0.15,
      isTaken: this.findTakenPlaces(),
    };
    const picture = {
      lines: this.lines,
      centres: this.centres,
      format: data.formatFn,
      getColor: data.colorFn,
    };
    this.labels = drawIsolines(canvas, picture, signal);
  }

  /** Tells where names or buttons of the map stand now. */
  private findTakenPlaces(): Canvas['isTaken'] {
    const ratio = this.getPixelRatio();
    const names = cityLabels.cityLabels?.measureNames() ?? [];
    const taken = [...names, ...mapUtils.findControlBoxes()].map(({ left, top, width, height }) => ({
      x: (left + width / 2) * ratio,
      y: (top + height / 2) * ratio,
      halfWidth: (width / 2) * ratio,
      halfHeight: (height / 2) * ratio,
    }));
    return (area) => taken.some((other) => overlap(other, area));
  }
}

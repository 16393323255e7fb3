/*
 * Draws the cone and tracks of one storm on a canvas over the map. `newData` converts the paths
 * once to world widths and keeps them; `_draw` then only shifts and scales them to the present
 * view, once for each copy of the world that may show. Along the way it gathers in `PaintedRows`
 * which parts of the canvas hold paint.
 */
import { map as mapModule, utils } from '@kovraCore';
import { CanvasLayer } from '@tessera';
import {
  hexToRgbaText,
  rgbaToHex,
  stormStyles,
  type Path,
  type StormModel,
  type Vector,
} from '../../shared/hazards/storm-model/index';
import { PaintedRows } from './PaintedRows';

const { layerOrder, map } = mapModule;

/**
 * Width and dash are multiplied by the pixel ratio when drawn. A `fill` also makes the path a
 * closed area.
 */
interface Stroke {
  color: readonly number[];
  width: number;
  dash: readonly number[];
  fill?: string;
}

const coneStroke: Stroke = {
  color: stormStyles.coneOutlineColor,
  width: 2,
  dash: stormStyles.coneOutlineDash,
  fill: hexToRgbaText(stormStyles.coneColor, stormStyles.coneAlpha),
};
/**
 * Serves as the reach for `PaintedRows` too. A stroke covers half its width on each side, so one
 * wider than twice this would paint outside the boxes.
 */
const trackWidth = 4;
const historyStroke: Stroke = { color: stormStyles.historyColor, width: trackWidth, dash: [] };
const forecastStroke: Stroke = {
  color: stormStyles.forecastColor,
  width: trackWidth,
  dash: stormStyles.forecastDash,
};

/** In world widths, moved by whole worlds so that it begins in the main one. */
function toMercatorPath(path: Path): Vector[] {
  const points = path.map(([lat, lon]): Vector => [utils.lonDegToXUnit(lon), utils.latDegToYUnit(lat)]);
  // A path from 1.2 to 1.4 becomes 0.2 to 0.4. Only the westernmost point is sure to lie between 0
  // and 1; others may lie beyond 1.
  const worlds = Math.floor(Math.min(...points.map(([x]) => x)));
  return points.map(([x, y]) => [x - worlds, y]);
}

/** The cone and the tracks of the selected storm. It is on the map only while it has some. */
export class StormConeLayer extends CanvasLayer {
  private shapes: { points: Vector[]; stroke: Stroke }[] = [];

  constructor() {
    super({ bucketId: layerOrder.HURRICANES });
  }

  newData(storm: StormModel | null): void {
    const paths: [Path | null | undefined, Stroke][] = [
      [storm?.getPredictionCone(), coneStroke],
      [storm?.getPath('history', true), historyStroke],
      [storm?.getPath('forecast', true), forecastStroke],
    ];
    // A single point makes no line. Without a storm nothing is left, which takes the layer off the
    // map.
    this.shapes = paths.flatMap(([path, stroke]) =>
      path && path.length > 1 ? { points: toMercatorPath(path), stroke } : [],
    );
    if (this.shapes.length) this.addTo(map)._redraw();
    else map.removeLayer(this);
  }

  override _draw(): void {
    const context = this._canvas.getContext('2d')!;
    const { width, height } = this._canvas;
    const { min, max } = map.getMercatorBounds();
    const scale = width / (max.x - min.x);
    const ratio = this.getPixelRatio();
    context.clearRect(0, 0, width, height);
    context.lineJoin = context.lineCap = 'round';
    const painted = new PaintedRows(this._canvas, trackWidth * ratio);
    // A path that begins in the world west of the view may reach into it.
    for (let world = Math.floor(min.x) - 1; world < max.x; world++) {
      for (const { points, stroke } of this.shapes) {
        // For a view from 1.8 to 2.3 the worlds are 0, 1 and 2; a path from 0.9 to 1.9 shows its
        // end in world 0.
        const places = points.map(([x, y]): Vector => [(x + world - min.x) * scale, (y - min.y) * scale]);
        context.beginPath();
        for (const place of places) context.lineTo(...place);
        painted.addPath(places, Boolean(stroke.fill));
        if (stroke.fill) {
          context.closePath();
          context.fillStyle = stroke.fill;
          context.fill('evenodd');
        }
        // The outline comes after the fill, so that it lies on top.
        context.strokeStyle = rgbaToHex(stroke.color);
        context.lineWidth = stroke.width * ratio;
        // Set for every stroke, as the context keeps the last pattern; an empty one gives a solid
        // line.
        context.setLineDash(stroke.dash.map((length) => length * ratio));
        context.stroke();
      }
    }
    this._painted = painted.getBoxes();
  }
}

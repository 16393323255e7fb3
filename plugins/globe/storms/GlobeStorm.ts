import type { LatLon, StormRecord } from '@kovraCore';
import { vec3 } from 'gl-matrix';
import {
  boxEdgeVector,
  hexToVec4,
  parseColor,
  placeStormLabels,
  stormCategoryOfSpeed,
  stormIconSize,
  StormModel,
  stormStyles,
  type TrackLabel,
  type Vector,
} from '../../shared/hazards/storm-model/index';
import type { GlobeMesh } from '../engine/GlobeMesh';
import type { GlobeRenderer } from '../engine/GlobeRenderer';
import { placeToDir } from '../engine/GlobeUtils';
import { PictureSheet } from '../engine/PictureSheet';
import { createAnchorLines, LatLonLines, type LineStyle } from '../lines/lineMeshes';
import { createAreaMesh } from '../polygons/areas';
import { createNamePicture, createTooltipPicture } from './stormTexts';
import type { TrackIcons } from './TrackIcons';

export interface TrackPoint extends TrackLabel {
  category: number;
  /** Layout pixels from the point to the middle of its full-sized tooltip; none where that has found no room. */
  offset?: Vector;
}

/** What is drawn of the selected storm only. */
export interface StormTrack {
  cone: GlobeMesh;
  lines: LatLonLines;
  points: TrackPoint[];
  icons: GlobeMesh;
  /** One for each point. */
  tooltips: PictureSheet;
  /** From the points to their tooltips. */
  connectors?: GlobeMesh;
}

/** Layout pixels. */
export const symbolSize = 32;
/** Degrees. */
const longestConeEdge = 5;
/** Degrees between the points of its outline; more of them would not show even on the largest globe. */
const coneDetail = 0.3;

const lineStyles = {
  history: { width: 4, color: parseColor(stormStyles.historyColor, 'RGBA256') },
  forecast: {
    width: 4,
    color: parseColor(stormStyles.forecastColor, 'RGBA256'),
    dash: stormStyles.forecastDash,
  },
  cone: {
    width: 2,
    color: parseColor(stormStyles.coneOutlineColor, 'RGBA256'),
    dash: stormStyles.coneOutlineDash,
  },
} satisfies Record<string, LineStyle>;
const toBytes = (hex: string, alpha: number) => hexToVec4(hex, alpha).map((channel) => 255 * channel);
const coneColor = toBytes(stormStyles.coneColor, stormStyles.coneAlpha);
const connectorStyle: LineStyle = {
  width: 2,
  color: toBytes(stormStyles.connectorColor, stormStyles.connectorOpacity),
};

/** One storm on the globe. Throws for a storm without any point. */
export class GlobeStorm extends StormModel {
  readonly name: PictureSheet;
  track: StormTrack | undefined;

  constructor(
    private readonly renderer: GlobeRenderer,
    private readonly icons: TrackIcons,
    record: StormRecord,
    ts: number,
  ) {
    super(record);
    this.name = new PictureSheet(renderer, [createNamePicture(record.title)]);
    this.moveTo(ts);
  }

  moveTo(ts: number): void {
    this.updateTime(ts);
    this.placeName();
  }

  /** As the selected storm; null keeps the model. */
  show(model: string | null): void {
    const { renderer } = this;
    this.hide();
    this.updateModel(model ?? this.model);
    this.placeName();
    const cone = this.getPredictionCone(coneDetail) ?? [];
    const toPlace = ([lat, lon]: Vector) => ({ lat, lon });
    const points = this.getTooltips().map((label) => ({
      ...label,
      category: stormCategoryOfSpeed(label.rec.speed),
    }));
    this.track = {
      cone: createAreaMesh(renderer, [
        { rings: [cone], maxEdge: longestConeEdge, toPlace, color: coneColor },
      ]),
      lines: new LatLonLines(renderer, [
        { path: this.getPath('history'), style: lineStyles.history },
        { path: this.getPath('forecast'), style: lineStyles.forecast },
        { path: [...cone, ...cone.slice(0, 1)], style: lineStyles.cone },
      ]),
      points,
      icons: this.icons.createMesh(points, this.records[0]!.lat > 0 ? 'nh' : 'sh'),
      tooltips: new PictureSheet(renderer, points.map(createTooltipPicture)),
    };
  }

  hide(): void {
    if (!this.track) return;
    const { cone, lines, icons, tooltips, connectors } = this.track;
    for (const part of [cone, lines, icons, tooltips, connectors]) part?.release();
    this.track = undefined;
  }

  /** Finds room for the tooltips in the present view, at that share of their size. */
  placeTooltips(scale: number): void {
    const { renderer, track } = this;
    if (!track) return;
    const { points, tooltips } = track;
    const path = this.records.map((record): Vector => {
      const [x, y] = renderer.control.globeCoordsToScreen(placeToDir(record));
      return [x, y];
    });
    const labels = points.map(({ index, type, category }, at) => {
      const [width, height] = tooltips.sizes[at]!;
      return {
        pathIndex: index,
        type,
        width: width * scale,
        height: height * scale,
        iconSize: stormIconSize(category),
      };
    });
    // On the screen y grows downwards, which mirrors the hemispheres.
    const placed = placeStormLabels(path, labels, this.interpolatedRecord.lat < 0 ? 1 : 0);
    for (const point of points) point.offset = undefined;
    for (const { tooltipIndex, cx, cy } of placed) points[tooltipIndex]!.offset = [cx / scale, cy / scale];

    tooltips.place(points.map(({ rec, offset }) => offset && { point: placeToDir(rec), offset }));
    track.connectors?.release();
    track.connectors = createAnchorLines(
      renderer,
      points.flatMap(({ rec, offset }, at) => {
        if (!offset) return [];
        const [insideX, insideY] = boxEdgeVector(tooltips.sizes[at]!, offset);
        return { anchor: placeToDir(rec), way: [offset[0] - insideX, offset[1] - insideY] };
      }),
      connectorStyle,
    );
  }

  /** Layout pixels to the nearest of its icons that covers that point of the globe; infinite when none does. */
  getHitDistance(direction: vec3): number {
    const measure = (place: LatLon, size: number) => {
      const pixels = (vec3.distance(direction, placeToDir(place)) * this.renderer.control.globeSize) / 2;
      return pixels <= size / 2 ? pixels : Infinity;
    };
    const ofTrack = (this.track?.points ?? []).map(({ rec, category }) =>
      measure(rec, stormIconSize(category)),
    );
    return Math.min(measure(this.interpolatedRecord, symbolSize), ...ofTrack);
  }

  release(): void {
    this.hide();
    this.name.release();
  }

  private placeName(): void {
    const offset = [0.7 * symbolSize + this.name.sizes[0]![0] / 2, 0] as const;
    this.name.place([{ point: placeToDir(this.interpolatedRecord), offset }]);
  }
}

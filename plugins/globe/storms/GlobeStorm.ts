import type { LatLon, StormRecord } from '@kovraCore';
import { vec3 } from 'gl-matrix';
import {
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
import type { CanvasTexture } from '../engine/CanvasTexture';
import type { GlobeMesh } from '../engine/GlobeMesh';
import type { GlobeRenderer } from '../engine/GlobeRenderer';
import { placeToDir } from '../engine/GlobeUtils';
import { LatLonLine, type LineStyle } from '../lines/LatLonLine';
import { createAreaMesh } from '../polygons/areas';
import { createNameTexture, createTooltipTexture } from './stormTexts';

export interface TrackPoint extends TrackLabel {
  category: number;
  tooltip: CanvasTexture;
  /** Layout pixels from the point to the middle of its tooltip; none where that has found no room. */
  offset?: Vector;
}

/** What is drawn of the selected storm only. */
export interface StormTrack {
  cone: GlobeMesh;
  lines: LatLonLine[];
  points: TrackPoint[];
}

/** Layout pixels. */
export const symbolSize = 32;
/** Degrees. */
const longestConeEdge = 5;
/** Degrees between the points of its outline; more of them would not show even on the largest globe. */
const coneDetail = 0.3;

const lineStyles = {
  history: { width: 4, color: parseColor(stormStyles.historyColor, 'vec4') },
  forecast: {
    width: 4,
    color: parseColor(stormStyles.forecastColor, 'vec4'),
    dash: stormStyles.forecastDash,
  },
  cone: {
    width: 2,
    color: parseColor(stormStyles.coneOutlineColor, 'vec4'),
    dash: stormStyles.coneOutlineDash,
  },
} satisfies Record<string, LineStyle>;
const coneColor = hexToVec4(stormStyles.coneColor, stormStyles.coneAlpha).map((channel) => 255 * channel);

/** One storm on the globe. Throws for a storm without any point. */
export class GlobeStorm extends StormModel {
  readonly name: CanvasTexture;
  track: StormTrack | undefined;

  constructor(
    private readonly renderer: GlobeRenderer,
    record: StormRecord,
  ) {
    super(record);
    this.name = createNameTexture(renderer, record.title);
  }

  get hemisphere(): 'nh' | 'sh' {
    return this.records[0]!.lat > 0 ? 'nh' : 'sh';
  }

  /** As the selected storm; null keeps the model. */
  show(model: string | null): void {
    const { renderer } = this;
    this.hide();
    this.updateModel(model ?? this.model);
    const cone = this.getPredictionCone(coneDetail) ?? [];
    const toPlace = ([lat, lon]: Vector) => ({ lat, lon });
    this.track = {
      cone: createAreaMesh(renderer, [
        { rings: [cone], maxEdge: longestConeEdge, toPlace, color: coneColor },
      ]),
      lines: [
        new LatLonLine(renderer, this.getPath('history'), lineStyles.history),
        new LatLonLine(renderer, this.getPath('forecast'), lineStyles.forecast),
        new LatLonLine(renderer, [...cone, ...cone.slice(0, 1)], lineStyles.cone),
      ],
      points: this.getTooltips().map((label) => ({
        ...label,
        category: stormCategoryOfSpeed(label.rec.speed),
        tooltip: createTooltipTexture(renderer, label),
      })),
    };
  }

  hide(): void {
    if (!this.track) return;
    const { cone, lines, points } = this.track;
    for (const part of [cone, ...lines, ...points.map(({ tooltip }) => tooltip)]) part.release();
    this.track = undefined;
  }

  /** Finds room for the tooltips in the present view, at that share of their size. */
  placeTooltips(scale: number): void {
    const { control } = this.renderer;
    const points = this.track?.points ?? [];
    const path = this.records.map((record): Vector => {
      const [x, y] = control.globeCoordsToScreen(placeToDir(record));
      return [x, y];
    });
    const labels = points.map(({ index, type, category, tooltip }) => ({
      pathIndex: index,
      type,
      width: tooltip.width * scale,
      height: tooltip.height * scale,
      iconSize: stormIconSize(category),
    }));
    // On the screen y grows downwards, which mirrors the hemispheres.
    const placed = placeStormLabels(path, labels, this.interpolatedRecord.lat < 0 ? 1 : 0);
    for (const point of points) point.offset = undefined;
    for (const { tooltipIndex, cx, cy } of placed) points[tooltipIndex]!.offset = [cx, cy];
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
}

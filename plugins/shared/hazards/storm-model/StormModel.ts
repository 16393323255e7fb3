import type { StormRecord, StormTrackPoint } from '@kovraCore';
import { buildPredictionCone } from './cone';
import { stormPointLatLng, unwrapPath, type Path } from './geoLon';
import { interpolateStormRecord } from './interpolateStormRecord';
import { selectTrackLabels, type LabelledPoint } from './selectTrackLabels';
import { stormLabelText } from './stormTexts';

type TrackKind = 'history' | 'forecast' | 'both';

export interface TrackLabel extends LabelledPoint {
  /** Plain text with line feeds. */
  value: string;
}

/** One storm as one forecast model sees it. Throws for a storm without any point. */
export class StormModel {
  model: string | null;
  lastTs = Date.now();
  /** The storm at `lastTs`. */
  interpolatedRecord!: StormTrackPoint;
  readonly newestHistoryRecord: StormTrackPoint | null;
  /** The model's forecast and then the history, newest first. */
  records: StormTrackPoint[] = [];

  constructor(readonly hurricane: StormRecord) {
    this.model = Object.keys(hurricane.forecast)[0] ?? null;
    this.newestHistoryRecord = hurricane.history[0] ?? null;
    this.updateModel(this.model);
  }

  updateTime(ts: number): void {
    this.lastTs = ts;
    this.interpolatedRecord = interpolateStormRecord(this.hurricane, this.model, ts);
  }

  updateModel(modelId: string | null): void {
    this.model = modelId;
    this.records = [...this.getForecast(), ...this.hurricane.history];
    this.updateTime(this.lastTs);
  }

  /** The forecast ends with the newest observation, so that its track and cone start from there. */
  getRecords(kind: TrackKind): StormTrackPoint[] {
    const { history } = this.hurricane;
    if (kind === 'history') return history;
    return kind === 'forecast' ? [...this.getForecast(), ...history.slice(0, 1)] : this.records;
  }

  getPath(kind: TrackKind, unwrap = false): Path {
    const path = this.getRecords(kind).map(stormPointLatLng);
    return unwrap ? unwrapPath(path) : path;
  }

  getTooltips(): TrackLabel[] {
    return selectTrackLabels(this.records).map((label) => ({ ...label, value: stormLabelText(label.rec) }));
  }

  /**
   * An open ring whose longitudes may lie beyond 180; null where the forecast gives none. `smoothFactor`: degrees
   * between the points of its outline.
   */
  getPredictionCone(smoothFactor = 0.1): Path | null {
    try {
      return buildPredictionCone(this.getRecords('forecast'), { accuracy: 24, smoothFactor });
    } catch {
      return null;
    }
  }

  getName(): string {
    return this.hurricane.title;
  }

  getId(): string {
    return this.hurricane.id;
  }

  getInterpolatedRecord(): StormTrackPoint {
    return this.interpolatedRecord;
  }

  private getForecast(): StormTrackPoint[] {
    return (this.model === null ? undefined : this.hurricane.forecast[this.model]) ?? [];
  }
}

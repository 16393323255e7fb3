/*
 * Keeps the storms on the globe in step with broadcasts and settings, and finds the one under a
 * point. New data replaces the whole set, and `FadingDataList` draws the sets with their alpha and
 * releases their storms. The selection is not stored apart: the selected storm is the one that has
 * a track. Selecting marks the tooltip layout as missing, and the next `render` places them before
 * drawing.
 */
import { EventManager, store, type StormRecord } from '@kovraCore';
import type { vec3 } from 'gl-matrix';
import { FadingDataList } from '../engine/FadingDataList';
import type { GlobeRenderer } from '../engine/GlobeRenderer';
import { getPromoControls } from '../engine/switches';
import { GlobeStorm } from './GlobeStorm';
import { StormPainter } from './StormPainter';

const metricsOfTooltips = ['wind', 'pressure', 'distance'];

/** The storms that the tracker sends, with the track of the selected one. */
export class StormLayer {
  private readonly events = new EventManager();
  private readonly painter: StormPainter;
  private readonly sets: FadingDataList<GlobeStorm[]>;
  /** Tooltips are placed anew only when the globe rests; while it moves they ride along. */
  private layout: 'missing' | 'outdated' | 'current' = 'missing';

  constructor(private readonly renderer: GlobeRenderer) {
    this.painter = new StormPainter(renderer);
    this.sets = new FadingDataList(renderer, (storms) => storms.forEach((storm) => storm.release()));
    const { events } = this;
    // Selects the same storm again to rebuild its tooltip texts; null keeps its model. The id is
    // read before `select` hides the track, after which there would be no selected storm to ask.
    const rewrite = () => this.select(this.selected?.getId() ?? null, null);
    events.addBroadcastListener('hurricanesData', (storms) => this.sets.newData(this.createStorms(storms)));
    events.addBroadcastListener('hurricanesSelection', (id, model) => this.select(id, model));
    events.addBroadcastListener('metricChanged', (metric) => {
      // A change that names no metric may concern any of them, so it rewrites too.
      if (!metric || metricsOfTooltips.includes(metric)) rewrite();
    });
    events.addStoreListener('hourFormat', rewrite);
    events.addStoreListener('zuluMode', rewrite);
    events.addStoreListener('timestamp', (ts) => {
      for (const storm of this.storms) storm.moveTo(ts);
      if (this.storms.length) renderer.requestFrame();
    });
  }

  get selected(): GlobeStorm | undefined {
    return this.storms.find(({ track }) => track);
  }

  private get storms(): GlobeStorm[] {
    return this.sets.latest ?? [];
  }

  /** The id of the storm whose symbol, or an icon of whose track, is at that point of the globe. */
  findStormAt(direction: vec3): string | undefined {
    if (!getPromoControls().showHtLabels) return undefined;
    const hits = this.storms.map((storm) => ({ storm, distance: storm.getHitDistance(direction) }));
    const [nearest] = hits
      .filter(({ distance }) => distance < Infinity)
      .sort((a, b) => a.distance - b.distance);
    return nearest?.storm.getId();
  }

  render(): void {
    const { renderer, painter } = this;
    // A missing layout is made even while the globe moves, as new tooltips have no places yet. An
    // outdated one waits for rest.
    if (this.layout === 'missing' || (this.layout === 'outdated' && !renderer.isMoving)) {
      this.layout = 'current';
      this.selected?.placeTooltips(painter.scale);
    }
    // Comes after the placing, so a layout made during a movement is made again once the globe
    // rests.
    if (renderer.isMoving) this.layout = 'outdated';
    this.sets.render((storms, alpha) => painter.drawStormSet(storms, alpha));
  }

  release(): void {
    this.events.removeListeners();
    this.sets.release();
    this.painter.release();
  }

  private createStorms(records: Record<string, StormRecord> | null): GlobeStorm[] | undefined {
    // No records means no set at all, whereas an empty object gives an empty set.
    if (!records) return undefined;
    return Object.values(records).flatMap((record) => {
      // Caught for each storm, so one that can't be built, such as a storm without points, doesn't
      // take the others with it.
      try {
        return new GlobeStorm(this.renderer, this.painter.icons, record, store.get('timestamp'));
      } catch (error) {
        console.warn(`globe: storm ${record.id} can't be shown`, error);
        return [];
      }
    });
  }

  private select(id: string | null, model: string | null): void {
    this.selected?.hide();
    // An unknown or null id finds no storm and so just clears the selection.
    this.storms.find((storm) => storm.getId() === id)?.show(model);
    this.layout = 'missing';
    this.renderer.requestFrame();
  }
}

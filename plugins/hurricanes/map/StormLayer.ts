/*
 * Ties the bus and the store to one `StormMapView` per storm and a single cone layer. A click on
 * an icon only emits a selection, which comes back through the same listener as selections made
 * elsewhere. New data first drops the selection, then replaces just the views whose record is
 * another object. Changes of time go to all views, those of units, clock format and zoom to the
 * selected one.
 */
import { broadcast, EventManager, map as mapModule, store, type StormRecord } from '@kovraCore';
import { StormConeLayer } from './StormConeLayer';
import { StormMapView } from './StormMapView';

const { map } = mapModule;

/**
 * Whichever of these changed last sets the time of the storms.
 */
const timeKeys = ['timestamp', 'radarTimestamp', 'satelliteTimestamp', 'radsatTimestamp'] as const;
const holdMs = 400;

/** Shows on the flat map the storms and the selection that the bus tells of. */
export class StormLayer {
  private readonly views = new Map<string, StormMapView>();
  private readonly cone = new StormConeLayer();
  private readonly events = new EventManager();
  private selected?: StormMapView;
  private ts = store.get('timestamp');
  private holdTimer?: ReturnType<typeof setTimeout>;

  constructor() {
    const { events } = this;
    events.addBroadcastListener('hurricanesData', (storms) => this.reset(storms ?? {}));
    events.addBroadcastListener('hurricanesSelection', (id, model) => this.select(id, model));
    events.addBroadcastListener('metricChanged', () => this.selected?.renderTooltips());
    for (const key of ['hourFormat', 'zuluMode'] as const) {
      events.addStoreListener(key, () => this.selected?.renderTooltips());
    }
    events.addEngineListener(map, 'zoomstart', () => this.selected?.hideTooltips());
    events.addEngineListener(map, 'zoomend', () => this.selected?.followZoom());
    events.addEngineListener(map, 'move', () => this.holdIcons());
    for (const key of timeKeys) {
      events.addStoreListener(key, (ts) => {
        // Kept for views that a later `reset` creates.
        this.ts = ts;
        // In an animation, quick time steps would keep restarting the wait, and the icons would
        // stand still throughout.
        if (!store.get('animation')) this.holdIcons();
        for (const view of this.views.values()) view.updateTimestamp(ts);
      });
    }
  }

  destroy(): void {
    this.events.removeListeners();
    this.reset({});
  }

  /** Turning icons have the whole screen composed between the map's own frames, so they wait for a gesture's end. */
  private holdIcons() {
    const { classList } = map.getContainer();
    classList.toggle('storms-held', true);
    // Moves at 0 and 300 ms let the icons turn again at 700 ms, not at 400.
    clearTimeout(this.holdTimer);
    this.holdTimer = setTimeout(() => classList.remove('storms-held'), holdMs);
  }

  /** A storm that has not changed keeps its icon, which so goes on turning and keeps the focus. */
  private reset(storms: Record<string, StormRecord>) {
    // Comes first, so that `selected` and the cone don't outlive a view removed below. A new
    // selection has to be sent to show the track again.
    this.select(null, null);
    for (const [id, view] of this.views) {
      if (view.hurricane === storms[id]) continue;
      view.remove();
      this.views.delete(id);
    }
    for (const [id, storm] of Object.entries(storms)) {
      if (this.views.has(id)) continue;
      // A storm that throws gets no view, and the others still appear. Selecting its id then acts
      // like selecting none.
      try {
        const onClick = () => broadcast.emit('hurricanesSelection', id, null);
        this.views.set(id, new StormMapView(storm, this.ts, onClick));
      } catch (error) {
        console.warn(`hurricanes: storm ${id} can't be shown`, error);
      }
    }
  }

  private select(id: string | null, model: string | null) {
    // The former storm goes back to its name before the next is drawn; this also holds when both
    // are the same.
    this.selected?.renderPlaceholder();
    this.selected = id === null ? undefined : this.views.get(id);
    this.selected?.render(model);
    // Must follow `render`, which sets the model that the cone and the forecast track are taken
    // from.
    this.cone.newData(this.selected ?? null);
  }
}

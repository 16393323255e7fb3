import {
  broadcast,
  EventManager,
  location,
  log,
  map,
  plugins,
  rootScope,
  trans,
  utils,
  type StormRecord,
} from '@kovraCore';
import { interpolateStormRecord } from '../shared/hazards/storm-model/index';
import { hurricaneStore, type HurricaneState } from './hurricaneStore';
import { StormLayer } from './map/StormLayer';

const leastZoom = 5;
/** Keeps the storm in the middle of what the pane leaves of the map; of a phone that lies down, it leaves less. */
const padding = () =>
  rootScope.isMobileOrTablet
    ? { paddingTop: -Math.min(250, utils.readWindowSize().height * 0.3) }
    : { paddingLeft: -400 };

function centerOnStorm(storm: StormRecord) {
  const { lat, lon } = interpolateStormRecord(storm);
  if (map.isGlobeActive()) broadcast.emit('globe-poi', { lat, lon, id: storm.id, type: 'hurricanes' });
  else map.centerMap({ lat, lon, zoom: Math.max(map.map.getZoom(), leastZoom), ...padding() });
}

export interface StormRequest {
  id?: string;
  model?: string | null;
  /** On the way back the map stays as the user has left it. */
  keepsMap?: boolean;
}

/** What is selected in the open tracker. It tells both maps over the bus, and hears their choices there. */
export class StormTracker {
  state = $state.raw<HurricaneState>() as HurricaneState;
  storm = $state.raw<StormRecord>();
  model = $state<string | null>(null);

  /** For a storm that no list has held so far. */
  private requested?: StormRequest;
  private layer?: StormLayer;
  private isDestroyed = false;
  private readonly events = new EventManager();
  private readonly stopRenewing = hurricaneStore.keepFresh();

  constructor() {
    this.events.addComponentStoreListener(hurricaneStore, (state) => this.takeState(state));
    this.events.addStoreListener('mapLibrary', () => this.followMapLibrary());
    utils.onceWindowMoves(() => {
      if (!this.isDestroyed) this.followMapLibrary();
    });
    this.events.addBroadcastListener('hurricanesSelection', (id, model) => {
      // The tracker hears its own announcements, too.
      const isKnown = id === (this.storm?.id ?? null) && (model ?? this.model) === this.model;
      if (!isKnown) this.select(id, model);
    });
  }

  /** Asks again for whatever has failed, and selects the storm as soon as the list holds it. */
  open(request: StormRequest): void {
    this.request(request);
    if (!this.requested) this.writeAddress();
  }

  /** For whoever comes back to it. */
  describeChoice(): StormRequest | undefined {
    return this.storm ? { id: this.storm.id, model: this.model, keepsMap: true } : this.requested;
  }

  /** Without a model the selected storm keeps its own, and another one starts with its first. */
  select(id: string | null, model: string | null = null, keepsMap = false): void {
    const storm = this.findStorm(id);
    const isOther = storm?.id !== this.storm?.id;
    const isNewModel = model !== null && (isOther || model !== this.model);
    if (storm && isNewModel) log.logPage('plugin', `hurricanes/${storm.id}/${model}`);
    this.requested = undefined;
    if (storm && isOther && !keepsMap) centerOnStorm(storm);
    this.hold(storm, model ?? (isOther ? storm?.availableModels[0]?.id : this.model));
  }

  destroy(): void {
    this.isDestroyed = true;
    this.stopRenewing();
    this.events.removeListeners();
    broadcast.emit('hurricanesData', null);
    this.layer?.destroy();
  }

  private request({ id = this.storm?.id, model, keepsMap }: StormRequest) {
    if (this.state.status === 'Failed') void hurricaneStore.loadList();
    this.requested = id ? { id, model, keepsMap } : undefined;
    this.selectRequested();
  }

  private selectRequested(): boolean {
    const { id, model, keepsMap } = this.requested ?? {};
    if (!id || !this.findStorm(id)) return false;
    this.select(id, model, keepsMap);
    return true;
  }

  private findStorm(id?: string | null): StormRecord | undefined {
    const { hurricanes } = this.state;
    return id && Object.hasOwn(hurricanes, id) ? hurricanes[id] : undefined;
  }

  private takeState(state: HurricaneState) {
    const hasNewStorms = state.hurricanes !== this.state?.hurricanes;
    this.state = state;
    if (!hasNewStorms) return;
    if (this.selectRequested()) return;
    const storm = this.findStorm(this.storm?.id);
    if (storm === this.storm) return this.announce();
    const models = storm?.availableModels;
    this.hold(storm, (models?.find(({ id }) => id === this.model) ?? models?.[0])?.id);
  }

  private hold(storm: StormRecord | undefined, model: string | null = null) {
    const isOther = storm?.id !== this.storm?.id;
    this.storm = storm;
    this.model = model;
    // What is only brought up to date may lie under another screen, whose address the page has.
    if (isOther) this.writeAddress();
    this.announce();
    const status = storm && this.state.hurricaneStatuses[storm.id];
    if (storm && (status === 'Partial' || status === 'Failed'))
      void hurricaneStore.loadHurricaneDetail(storm.id);
  }

  private writeAddress() {
    // A pane that is moving out has given title and address back.
    if (!plugins.hurricanes.isOpen) return;
    const { storm } = this;
    const { HURR_TRACKER } = trans.t;
    location.setUrl('hurricanes', storm && { id: storm.id }, `-${HURR_TRACKER.replace(' ', '-')}`);
    location.setTitle(storm ? `${storm.title} - ${HURR_TRACKER}` : HURR_TRACKER);
  }

  private announce() {
    if (this.state.status === 'Loading') return;
    broadcast.emit('hurricanesData', this.state.hurricanes);
    broadcast.emit('hurricanesSelection', this.storm?.id ?? null, this.model);
  }

  /** The globe draws its storms itself. */
  private followMapLibrary() {
    this.layer?.destroy();
    this.layer = map.isGlobeActive() ? undefined : new StormLayer();
    this.announce();
  }
}

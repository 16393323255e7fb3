import { baseMap, EventManager, map, onReturn, store } from '@kovraCore';
import { getGpuContext, runOnGpu } from '@tessera';
import { derived, get } from 'svelte/store';
import type { RadarCalendar } from './calendars/RadarCalendar';
import { radarCalendarSource } from './calendars/radarCalendarSource';
import type { SatelliteCalendar } from './calendars/SatelliteCalendar';
import { satelliteCalendarSource } from './calendars/satelliteCalendarSource';
import { Gpu } from './gpu/Gpu';
import { LightningController } from './lightning/LightningController';
import { awaited, hasPicture, picturesLoading } from './player/loadProgress';
import { mapMoving, radarEnabled, satelliteEnabled, satelliteMode, timestamp } from './player/stores';
import { RadarRenderer } from './radar/RadarRenderer';
import { radarSources } from './radar/radarSources';
import { RadarSatelliteLayer } from './RadarSatelliteLayer';
import { SatelliteRenderer } from './satellite/SatelliteRenderer';
import { satelliteSources } from './satellite/satelliteSources';

const refreshMs = 30_000;
/** A map that has stood for so long is at rest. */
const restMs = 500;
const ident = 'radar-plus';

/** All that the player has on the map and on the GPU. Of radar and satellite only what is shown exists. */
export class RadarPlusLayers {
  private radar: RadarSatelliteLayer<RadarCalendar, RadarRenderer> | undefined;
  private satellite: RadarSatelliteLayer<SatelliteCalendar, SatelliteRenderer> | undefined;
  private readonly gpu: Gpu;
  private readonly lightning: LightningController;
  private readonly events = new EventManager();
  private readonly refreshTimer: ReturnType<typeof setInterval>;
  private readonly stopListening: () => void;
  private restTimer: ReturnType<typeof setTimeout> | undefined;
  private retrying: Promise<void> | undefined;

  constructor() {
    const { engineMap } = map.map;
    const { events } = this;
    this.gpu = new Gpu(getGpuContext(engineMap), (work) => runOnGpu(engineMap, work));
    this.lightning = new LightningController(this.gpu);

    events.addMapListener('movestart', () => {
      clearTimeout(this.restTimer);
      mapMoving.set(true);
    });
    events.addMapListener('moveend', () => {
      clearTimeout(this.restTimer);
      this.restTimer = setTimeout(() => mapMoving.set(false), restMs);
    });
    baseMap.layStreetsBelow(ident, map.layerOrder.MAIN);

    events.addComponentStoreListener(radarEnabled, (isOn) => this.showRadar(isOn));
    events.addComponentStoreListener(satelliteEnabled, (isOn) => this.showSatellite(isOn));
    events.addComponentStoreListener(
      derived([satelliteEnabled, satelliteMode], ([isOn, mode]) => isOn && mode === 'BLUE'),
      map.toggleLandSeaMaskColored,
    );

    events.addComponentStoreListener(awaited, (isAwaited) => {
      if (!isAwaited) hasPicture.set(true);
    });

    this.refreshTimer = setInterval(() => {
      // On a slow line a newer list would hold up the frames that are on their way, and fail itself.
      if (!store.get('visibility') || get(picturesLoading)) return;
      void this.radar?.refresh();
      void this.satellite?.refresh();
    }, refreshMs);
    this.stopListening = onReturn(() => void this.retry());
  }

  /** Looks for new frames, and asks at once for what has failed. */
  retry(): Promise<unknown> {
    return (this.retrying ??= this.askAgain().finally(() => (this.retrying = undefined)));
  }

  /**
   * The infrared byte, the code of the type and dBZ at a point of the world map, -1 for what there is none of; undefined
   * while the layer that was chosen does not know. Over the satellite the radar is an addition.
   */
  async sampleValues(x: number, y: number): Promise<[number, number, number] | undefined> {
    const [infrared, echo] = await Promise.all([
      this.satellite?.renderer.sampleValues(x, y),
      this.radar?.renderer.sampleValues(x, y),
    ]);
    if ((this.satellite ? infrared : echo) === undefined) return undefined;
    return [infrared ?? -1, echo?.pType ?? -1, echo?.reflectivity ?? -1];
  }

  destroy(): void {
    this.events.removeListeners();
    this.stopListening();
    clearInterval(this.refreshTimer);
    clearTimeout(this.restTimer);
    mapMoving.set(false);
    this.lightning.destroy();
    this.showRadar(false);
    this.showSatellite(false);
    hasPicture.set(false);
    map.toggleLandSeaMaskColored(false);
    baseMap.layStreetsBelow(ident, null);
    this.gpu.destroy();
  }

  private async askAgain(): Promise<void> {
    this.lightning.retry();
    await Promise.all([this.radar?.retry(), this.satellite?.retry()]);
  }

  private showRadar(isOn: boolean): void {
    const { gpu } = this;
    this.radar?.destroy();
    this.radar = undefined;
    this.updateLastRenderedTimestamp();
    if (!isOn) return;
    this.radar = new RadarSatelliteLayer(gpu, {
      type: 'radar',
      bucket: map.layerOrder.RADAR,
      source: radarCalendarSource,
      createRenderer: (hooks) => new RadarRenderer(gpu, radarSources, hooks, () => this.lightning.trails),
      onPicture: () => this.updateLastRenderedTimestamp(),
    });
  }

  private showSatellite(isOn: boolean): void {
    const { gpu } = this;
    store.set('showThickBorders', isOn);
    this.satellite?.destroy();
    this.satellite = undefined;
    this.updateLastRenderedTimestamp();
    if (!isOn) return;
    this.satellite = new RadarSatelliteLayer(gpu, {
      type: 'satellite',
      bucket: map.layerOrder.SATELLITE,
      source: satelliteCalendarSource,
      createRenderer: (hooks) => new SatelliteRenderer(gpu, satelliteSources, hooks),
      onPicture: () => this.updateLastRenderedTimestamp(),
    });
  }

  /** Of two pictures that nearer to the player's time counts. */
  private updateLastRenderedTimestamp(): void {
    const ts = timestamp.get();
    const [nearest = null] = [this.radar, this.satellite]
      .flatMap((layer) => layer?.renderer.picture?.shown.frameTimestamp ?? [])
      .sort((a, b) => Math.abs(a - ts) - Math.abs(b - ts));
    store.set('lastRenderedTimestamp', nearest);
    if (nearest !== null) hasPicture.set(true);
  }
}

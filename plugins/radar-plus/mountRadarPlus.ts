import { errors, EventManager, map, showMyPosition, store, utils } from '@kovraCore';
import { calendarStates } from './player/loadProgress';
import { startPlayerTime } from './player/playerTime';
import { followRadarProvider } from './player/radarProvider';
import { layerType, playAnimation, viewKey } from './player/stores';
import { RadarPlusLayers } from './RadarPlusLayers';

type Sampler = (x: number, y: number) => Promise<[number, number, number] | undefined>;

export function showLayer(layer: string | undefined): void {
  layerType.set(layer === 'satellite' ? 'satellite' : 'radar');
}

/** Starts the player: its time, and its layers for as long as the map has a GPU context. */
export function mountRadarPlus() {
  const events = new EventManager();
  let layers: RadarPlusLayers | undefined;

  function addLayers() {
    try {
      layers = new RadarPlusLayers();
    } catch (error) {
      errors.logError('radar-plus', 'Failed to mount Radar+', error);
      for (const state of Object.values(calendarStates)) state.set('failed');
    }
  }

  function removeLayers() {
    playAnimation.set(false);
    layers?.destroy();
    layers = undefined;
  }

  showLayer(store.get('overlay'));
  const stopPlayerTime = startPlayerTime();
  const stopFollowingProvider = followRadarProvider();
  const cancelAdding = map.whenMapInitialized(addLayers);
  // When the context is back, the app starts anew at the same address.
  events.addBroadcastListener('glContextLost', removeLayers);

  // What is switched over the pictures goes with them, also where the app is ended meanwhile.
  const hadIsolines = store.get('isolinesOn');
  store.defineProperty('isolinesOn', 'save', false);
  store.set('isolinesOn', false);
  events.addComponentStoreListener(viewKey('displayLocation'), (isOn) =>
    isOn ? showMyPosition.start() : showMyPosition.stop(),
  );

  const sample: Sampler = async (x, y) => layers?.sampleValues(x, y);

  return {
    retry: async () => layers?.retry(),

    /** What the pickers read values through. */
    interpolator: {
      createFun(
        callback: (byLatLon: (point: { lat: number; lon: number }) => unknown, byPixel: Sampler) => void,
      ) {
        const worldPx = 512 * 2 ** map.map.engineMap.getZoom();
        callback(
          ({ lat, lon }) => sample(utils.lonDegToXUnit(lon), utils.latDegToYUnit(lat)),
          (x, y) => sample(x / worldPx, y / worldPx),
        );
      },
    },

    unmount() {
      events.removeListeners();
      cancelAdding();
      removeLayers();
      stopPlayerTime();
      stopFollowingProvider();
      showMyPosition.stop();
      store.set('isolinesOn', hadIsolines);
      store.defineProperty('isolinesOn', 'save', true);
    },
  };
}

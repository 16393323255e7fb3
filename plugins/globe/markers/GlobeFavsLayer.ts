/*
 * Loads the user's favourites while the `pois` setting is `favs`, turns them into one mesh of icon
 * sprites and finds the icon under a point of the globe. A change of the favourites or of that
 * setting starts a rebuild, which replaces the list and the mesh in one go. Drawing and picking
 * work from these two and share one size factor, so the area that can be clicked grows with the
 * icons.
 */
import { EventManager, type LatLon, store, userFavs, utils } from '@kovraCore';
import { vec3 } from 'gl-matrix';
import { LatestLoad } from '../../shared/state/latest-load/index';
import type { GlobeMesh } from '../engine/GlobeMesh';
import type { GlobeRenderer } from '../engine/GlobeRenderer';
import { placeToDir, ramp } from '../engine/GlobeUtils';
import { SpriteBuilder } from '../engine/sprites';
import { getPlaceIcon, type PoiIconAtlas } from './PoiIconAtlas';

type Favourite = Omit<userFavs.FavouriteRecord, keyof LatLon> & LatLon;

const iconColor = [255, 226, 156, 255];

/** The user's favourite places, as icons that can be clicked. */
export class GlobeFavsLayer {
  private readonly events = new EventManager();
  private favourites: Favourite[] = [];
  private mesh: GlobeMesh | undefined;
  private readonly records = new LatestLoad<userFavs.FavouriteRecord[]>();

  constructor(
    private readonly renderer: GlobeRenderer,
    private readonly atlas: PoiIconAtlas,
  ) {
    const rebuild = () => void this.rebuildMesh();
    this.events.addBroadcastListener('favChanged', rebuild);
    this.events.addStoreListener('pois', rebuild);
    rebuild();
  }

  /** Icons are 16 layout pixels wide times this; they grow with the globe until it is 2000 pixels wide. */
  private get sizeMul(): number {
    // On a globe 1000 pixels wide this is 1.6 * 0.5 = 0.8, so icons are 12.8 pixels wide; from
    // 2000 pixels on they stay at 25.6.
    return 1.6 * Math.min(this.renderer.control.globeSize / 2000, 1);
  }

  /** The favourite whose icon is at that point of the globe. */
  getNearestPoi(direction: vec3): Favourite | undefined {
    // The chord between two unit vectors times the globe's radius: on a globe of 2000 pixels a
    // chord of 0.005 is 5 pixels. `direction` must have length 1.
    const getPixels = (place: LatLon) =>
      (vec3.distance(direction, placeToDir(place)) * this.renderer.control.globeSize) / 2;
    const near = this.favourites.filter((favourite) => getPixels(favourite) < 5 * this.sizeMul);
    // `filter` has made a new array, so sorting leaves `favourites` in its order. With no icon
    // near enough the result is undefined.
    return near.sort((a, b) => getPixels(a) - getPixels(b))[0];
  }

  render(): void {
    const { globeSizePx, pxRatio } = this.renderer.control;
    if (this.mesh)
      this.atlas.draw(this.mesh, {
        scale: (this.sizeMul * pxRatio) / 2,
        alpha: ramp(globeSizePx, 600, 1200),
      });
  }

  release(): void {
    // Listeners go first, so that no event starts another rebuild after the load is cancelled.
    this.events.removeListeners();
    this.records.cancel();
    this.mesh?.release();
  }

  private async rebuildMesh(): Promise<void> {
    const load = async () =>
      store.get('pois') === 'favs'
        ? utils.bestEffort('globe', userFavs.getAll, [], 'Unable to load the favourites')
        : [];
    // A falsy result ends the rebuild here, with the former list and mesh still in use.
    if (!(await this.records.run(load, { keep: true }))) return;
    // Kinds without an icon are dropped here, so they cannot be picked unseen, and the lookup for
    // the sprites below may rely on a result.
    const records = this.records.value!.filter(({ type }) => getPlaceIcon(type));
    this.favourites = records.map((record) => ({
      ...record,
      lat: Number(record.lat),
      lon: Number(record.lon),
    }));
    const builder = new SpriteBuilder();
    for (const favourite of this.favourites) {
      const source = getPlaceIcon(favourite.type)!;
      builder.addSprite({ point: placeToDir(favourite), box: [-16, -16, 32, 32], source, color: iconColor });
    }
    // Nothing is awaited between the release and the new value, so `render` never meets a released
    // mesh. Without favourites the mesh is undefined, and the frame requested below wipes the old
    // icons away.
    this.mesh?.release();
    this.mesh = builder.vertexCount ? this.renderer.createMesh(builder.finish()) : undefined;
    this.renderer.requestFrame();
  }
}

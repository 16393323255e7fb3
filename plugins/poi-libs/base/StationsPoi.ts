/*
 * Adapts tiled points to weather stations, whose kinds the user can hide. The switches are read
 * from the store whenever the tile address is needed, so a changed switch only has to trigger a
 * reload. Without filtering, neither the address nor the listeners depend on them.
 */
import { store, utils, type PoiIdent } from '@kovraCore';
import type { Observation } from '../../shared/places/observation/index';
import StationPopup from '../popups/StationPopup.svelte';
import { TiledPoi } from './TiledPoi';
import type { HitBox, PoiTile } from '../markers/TiledPoiLayer';

/** The user's switches, with the kinds of stations that each of them hides. */
const filters = {
  displayAdStations: ['ad'],
  displayWMOStations: ['wmo'],
  displayMadisPWStations: ['madis', 'pws'],
  displayShipStations: ['buoy', 'dbuoy', 'ship'],
} as const;
const switches = Object.keys(filters) as (keyof typeof filters)[];

/** Latest measurements of weather stations. */
export abstract class StationsPoi<Tile extends PoiTile> extends TiledPoi<Tile, Observation> {
  override pluginIdent = 'station' as const;
  override hitBox: HitBox = { width: 34, height: 25, left: 17, top: 12.5 };
  override popup = StationPopup;
  override lastsMs = utils.tsHour;

  constructor(
    ident: PoiIdent,
    private readonly isFiltered = true,
  ) {
    super(ident);
  }

  override get tileUrl(): string {
    const hidden = this.isFiltered ? switches.filter((name) => !store.get(name)) : [];
    if (!hidden.length) return super.tileUrl;
    const kinds = hidden.flatMap((name) => filters[name]);
    // With the ad and ship switches off this ends in filterOut=ad,buoy,dbuoy,ship.
    return `/pois/v2/stations/tiles/{z}/{x}/{y}?filterOut=${kinds.join(',')}`;
  }

  override activate(): void {
    super.activate();
    if (!this.isFiltered) return;
    // These go through the shared event manager, so deactivate removes them and a later activate
    // does not double them.
    for (const name of switches) this.events.addStoreListener(name, () => this.redraw(true));
  }
}

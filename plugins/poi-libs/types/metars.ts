import { cityLabels, map as mapModule, store, utils } from '@kovraCore';
import * as v from 'valibot';
import { lenient } from '../../shared/state/answer-shapes/index';
import { AirspacesLayer } from '../airspaces/AirspacesLayer';
import AirportPopup, { type AirportDetail } from '../popups/AirportPopup.svelte';
import { TiledPoi } from '../base/TiledPoi';
import type { PoiTile } from '../markers/TiledPoiLayer';

interface AirportTile extends PoiTile {
  /** The flight rules by their letter: visual, marginal, instruments, low instruments or unknown. */
  flightCat: string[];
  heliport: boolean[];
}

/** Airports in the colour of their flight rules; airspaces go with them while the user wants them. */
class Airports extends TiledPoi<AirportTile, AirportDetail> {
  override columns = ['flightCat', 'heliport'] as const;
  override pluginIdent = 'airport' as const;
  override popup = AirportPopup;
  override lastsMs = utils.tsHour;
  override detailFields = {
    flight_category: lenient(v.string()),
    diff: lenient(v.number()),
    metar: lenient(v.string()),
  };
  private airspaces: AirspacesLayer | null = null;

  constructor() {
    super('metars');
  }

  /** Heliports without a report stay away until the user asks for them. */
  override isDisplayed({ heliport, flightCat }: AirportTile, row: number): boolean {
    return store.get('displayHeliports') || !heliport[row] || flightCat[row] !== 'U';
  }

  override getPriority({ flightCat }: AirportTile, row: number): number {
    return flightCat[row] === 'U' ? 0 : 1;
  }

  updateElement(marker: HTMLElement, { heliport, flightCat }: AirportTile, row: number): void {
    marker.classList.add(`rules${/^[A-Z]+$/.test(flightCat[row] ?? '') ? flightCat[row] : 'U'}`);
    if (heliport[row]) marker.classList.add('heliport');
  }

  override activate(): void {
    super.activate();
    this.events.addStoreListener('displayHeliports', () => this.redraw(true));
    this.events.addStoreListener('displayAirspaces', (isOn) => this.showAirspaces(isOn));
    this.showAirspaces(store.get('displayAirspaces'));
  }

  override deactivate(): void {
    super.deactivate();
    this.showAirspaces(false);
  }

  /** City labels would cover the outlines. */
  private showAirspaces(isOn: boolean): void {
    this.airspaces?.remove();
    this.airspaces = isOn ? new AirspacesLayer().addTo(mapModule.map) : null;
    if (isOn) cityLabels.disable();
    else cityLabels.enable();
  }
}

export const metars = new Airports();

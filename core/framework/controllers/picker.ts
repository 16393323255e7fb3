import type { LatLng } from '@tessera';
import { broadcast } from '../../foundation/events/broadcast';
import { Evented } from '../../foundation/events/Evented';
import { isMobileOrTablet } from '../../foundation/page/rootScope';
import { singleclick } from '../../foundation/events/singleclick';
import type { LatLon } from '../../foundation/settings/StoreValues';
import { $ } from '../../foundation/utils';
import { findLedPlace, forgetLedPlace, isGlobeActive, map, panToOffset } from '../../render/map/map';
import { needsMap } from '../course';
import { plugins } from '../plugins';

export interface PickerEvents {
  pickerOpened: [params: LatLon & { source: string }];
  pickerMoved: [position: LatLon];
  pickerClosed: [];
  /** Whoever draws the weather has new values for the same place. */
  dataChanged: [];
  /** Points of interest have come or gone without a move of the map. */
  poisChanged: [];
}

/** What the pickers of all devices tell. */
export const emitter = new Evented<PickerEvents>({ ident: 'picker' });

/** The crosshair of phones and tablets, and of keys on desktops: it stands still, and the map moves under it. */
export class PickerDot {
  pickerDotEl = $('#picker-dot');
  mapContainerEl = $('#map-container');
  /** The place that stays under the dot when the map's size changes, or nothing. */
  lat: number | null = null;
  lon: number | null = null;

  constructor() {
    map.on('resize', () => {
      // Under a finger that moves the map, the place is another one by now.
      if (!map.engineMap.isMoving()) this.positionChanged();
    });
  }

  /** A screen that takes the map's upper part, such as a sheet pulled half-way down, hides the dot and its panel. */
  canShow(): boolean {
    return getComputedStyle(this.pickerDotEl!).visibility === 'visible';
  }

  /** The dot's centre in pixels of the map's container. */
  getDotPosition(): { x: number; y: number } {
    const dot = this.pickerDotEl!.getBoundingClientRect();
    const container = this.mapContainerEl!.getBoundingClientRect();
    // A sheet that moves out still leaves the container smaller.
    const scale = container.width / this.mapContainerEl!.offsetWidth;
    return {
      x: (dot.left - container.left + dot.width / 2) / scale,
      y: (dot.top - container.top + dot.height / 2) / scale,
    };
  }

  getLatLng(): LatLng {
    return map.containerPointToLatLng(this.getDotPosition());
  }

  /** The place under a point of the container, or under the dot. */
  getLatLon(x?: number, y?: number): LatLon {
    const place = x === undefined || y === undefined ? this.getLatLng() : map.containerPointToLatLng([x, y]);
    const { lat, lng } = place.wrap();
    return { lat, lon: lng };
  }

  lockPosition(): LatLon {
    const { lat, lon } = this.getLatLon();
    this.lat = lat;
    this.lon = lon;
    return { lat, lon };
  }

  unlockPosition(): void {
    this.lat = null;
    this.lon = null;
  }

  /** Moves the map so that the place lies under the dot. */
  setPosition(lat: number, lon: number): void {
    panToOffset(this.getDotPosition().y, lat, lon);
    this.lat = lat;
    this.lon = lon;
  }

  /** Moves the map and the dot up, out of the way of something that covers so many pixels more than is free above. */
  offsetPosition(pixels: number): void {
    this.mapContainerEl!.style.transform = pixels > 0 ? `translateY(-${Math.floor(pixels / 2)}px)` : '';
  }

  resetOffset(): void {
    this.offsetPosition(0);
  }

  positionChanged(): void {
    if (this.lat !== null && this.lon !== null) this.setPosition(this.lat, this.lon);
  }
}

export let pickerDot: PickerDot;

/** The next tap, or Enter, reads the weather of the place that a screen has led the map to. */
function showLedPlace(): void {
  const isCrossUsed = isMobileOrTablet || $('.led-by-keys') !== null;
  if (!isCrossUsed) return forgetLedPlace();
  const place = !isGlobeActive() && findLedPlace();
  if (place) panToOffset(pickerDot.getDotPosition().y, place.lat, place.lon, true);
}

/** Opens the device's picker when the user touches the map. */
export function init(): void {
  pickerDot = new PickerDot();
  broadcast.on('mapFreed', showLedPlace);
  // Beside a screen, its user reads a place of their own.
  emitter.on('pickerOpened', () => void (needsMap() && forgetLedPlace()));
  if (!isMobileOrTablet) {
    singleclick.on('click', (click) => broadcast.emit('rqstOpen', 'picker', click));
    return;
  }
  const rivals = Object.values(plugins).filter(({ disableMobilePicker }) => disableMobilePicker);
  const openPicker = () => {
    if (pickerDot.canShow() && !rivals.some(({ isOpen }) => isOpen))
      broadcast.emit('rqstOpen', 'picker-mobile');
  };
  map.on('dragstart', openPicker);
  singleclick.on('click', openPicker);
}

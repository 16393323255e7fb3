import {
  broadcast,
  EventManager,
  http,
  type LatLon,
  map,
  plugins,
  rootScope,
  store,
  utils,
} from '@kovraCore';
import * as v from 'valibot';
import { getCapAlerts } from '../../shared/hazards/cap-utils/index';
import type { GlobePose } from '../engine/GlobeCamera';
import { dirToPlace, placeToDir, radiansPerDegree } from '../engine/GlobeUtils';
import { prefersStillness } from '../engine/switches';
import type { MarkerPane } from '../markers/MarkerPane';
import { type GlobeControl, type ScreenPoint, wholeScale } from './GlobeControl';
import { getShortDeltaAngle } from './GlobeMath';

interface OpenParams {
  location?: unknown;
  source?: string;
  icao?: string;
  id?: string;
}

/** The globe turns to their places; warnings are opened on the globe itself. */
const panesWithPlace = ['detail', 'station', 'airport', 'webcams-detail'] as const;
const detailPanes = [...panesWithPlace, 'cap-alerts-detail'] as const;
const sourcesToFlyTo = ['search', 'favs-page', 'gps'];
const flightScale = 2;
const pickerDelayMs = 1200;
/** `mapCoords` wakes many listeners, so it hears of a moving globe only now and then. */
const framesPerWrite = 21;

const flatPicker = rootScope.isMobileOrTablet ? 'picker-mobile' : 'picker';
const airportShape = v.object({ info: v.object({ lat: v.number(), lon: v.number() }) });

const isDetailOpened = () => detailPanes.some((name) => plugins[name].isOpenOrOpening);

/** Coordinates may come as texts. */
function readPlace(value: unknown): LatLon | null {
  const { lat, lon } = (value ?? {}) as Partial<Record<keyof LatLon, unknown>>;
  const place = { lat: parseFloat(String(lat)), lon: parseFloat(String(lon)) };
  return Number.isFinite(place.lat + place.lon) ? place : null;
}

const isNear = (a: GlobePose, b: GlobePose) =>
  Math.abs(getShortDeltaAngle(a.rotation, b.rotation)) +
    Math.abs(a.tilt - b.tilt) +
    Math.abs(a.scale - b.scale) <
  1e-3;

const getPose = ({ lat, lon }: LatLon, scale: number) => ({
  rotation: lon * radiansPerDegree,
  tilt: lat * radiansPerDegree,
  scale,
});

export interface GlobePoses {
  pose: GlobePose;
  poseOfMap: GlobePose | undefined;
}

/** Ties the open globe to the rest of the app: where it begins and ends, what clicks open, what panes ask it to show. */
export class GlobeControlBridge {
  private readonly events = new EventManager();
  private pickerTimer: ReturnType<typeof setTimeout> | undefined;
  /** Of the place that is being asked for. */
  private lookup = new AbortController();
  private framesSinceWrite = 0;
  private hasMoved = false;
  /** The one that stands for the flat map's view: while it is left so, the user keeps that view. */
  private poseOfMap: GlobePose | undefined;

  constructor(
    private readonly control: GlobeControl,
    private readonly markers: MarkerPane,
  ) {}

  init(): void {
    const { control, events } = this;
    events.addBroadcastListener('globe-zoomIn', () => control.updateScale(2));
    events.addBroadcastListener('globe-zoomOut', () => control.updateScale(0.5));
    events.addBroadcastListener('rqstOpen', (name, params) => {
      const { location, source, icao, id } = (params ?? {}) as OpenParams;
      const place = readPlace(location ?? params);
      // What is still asked for must not take the place of a screen that the user has opened since.
      if (plugins[name]?.pane) this.lookup.abort();
      if (name === flatPicker && place) {
        this.showPicker(place);
        // It is about to open on the flat map, where nobody sees it.
        queueMicrotask(() => broadcast.emit('rqstClose', flatPicker));
      }
      if (!panesWithPlace.some((pane) => pane === name)) return;
      if (place) this.showAt(place, source);
      else if (name === 'airport' && (icao ?? id)) void this.showAirport((icao ?? id)!, source);
    });
    events.addBroadcastListener('pluginClosed', (name) => {
      if (detailPanes.some((pane) => pane === name)) this.hideMarker();
    });
    events.addBroadcastListener('globe-poi', (poi) => {
      const place = readPlace(poi);
      if (place && (poi.type === 'hurricanes' || poi.type === 'area')) this.flyTo(place);
    });
    events.addBroadcastListener('globe-center', ({ right, down, zoom, ...place }) => {
      // A screen asks for the zoom of the flat map, and never to come less close than the user already is.
      const wanted = zoom ? Math.min(control.zoomToScale(zoom), flightScale) : 0;
      const scale = Math.max(wanted, control.goal.scale);
      const point = [control.width / 2 + right, control.height / 2 + down] as const;
      this.turnTo((this.poseOfMap = control.getPoseWith(placeToDir(place), point, scale)));
    });
    events.addBroadcastListener('globe-reveal', (place, margin) => {
      const direction = placeToDir(place);
      const [x, y, depth] = control.globeCoordsToScreen(direction);
      const lowest = control.height - margin;
      if (depth > 0 && y <= lowest) return;
      const point = [depth > 0 ? x : control.width / 2, Math.min(lowest, control.height / 2)] as const;
      this.turnTo(control.getPoseWith(direction, point, control.goal.scale));
    });
    events.addBroadcastListener('newLocation', (location) => {
      const place = readPlace(location);
      if (!place) return;
      this.showAt(place, location.source);
      this.pickerTimer = setTimeout(() => this.showPicker(place), pickerDelayMs);
    });
  }

  /** How it is turned, and which pose stands for the flat map's view. */
  describePoses(): GlobePoses {
    return { pose: this.control.goal, poseOfMap: this.poseOfMap };
  }

  /**
   * Takes over from the flat map: faces its picker, else the place of an open pane, else its centre. One that is back after a
   * reload is turned as it was.
   */
  initLocation(left?: GlobePoses): void {
    const { control, markers } = this;
    const { lat, lng } = map.map.getCenter();
    const coords = store.get('mapCoords') ?? { lat, lon: lng, zoom: map.map.getZoom() };
    // Stations and warnings keep their places to themselves, but the map has moved there.
    const isAtPoi = plugins.airport.isOpen || plugins['webcams-detail'].isOpen;
    const marked = readPlace(
      plugins.detail.isOpen ? store.get('detailLocation') : isAtPoi && store.get('lastPoiLocation'),
    );
    const picked = plugins[flatPicker].isOpen ? readPlace(store.get('pickerLocation')) : null;
    if (marked) markers.hereMark.set(marked);
    if (picked) markers.picker.show(picked);
    const scale = Math.min(control.zoomToScale(coords.zoom), wholeScale);
    control.jumpTo(left?.pose ?? getPose(picked ?? marked ?? readPlace(coords)!, scale));
    this.poseOfMap = left ? left.poseOfMap : control.goal;
    store.set('mapCoords', this.getMapCoords());
    broadcast.emit('rqstClose', flatPicker);
  }

  /** Once a frame. */
  syncMapCoords(isMoving: boolean): void {
    this.hasMoved ||= isMoving;
    if (++this.framesSinceWrite < framesPerWrite || !this.hasMoved) return;
    this.framesSinceWrite = 0;
    this.hasMoved = false;
    store.set('mapCoords', this.getMapCoords());
  }

  onPrimaryAction(point: ScreenPoint): void {
    const { control, markers } = this;
    const direction = control.screenCoordsToGlobe(point);
    this.forgetLastPlace();
    if (!direction) return this.hideMarker();
    const place = dirToPlace(direction);
    const favourite = markers.favourites.getNearestPoi(direction);
    const stormId = markers.storms.findStormAt(direction);
    if (stormId !== undefined) {
      broadcast.emit('hurricanesSelection', stormId, null);
    } else if (favourite) {
      markers.hereMark.set(favourite);
      broadcast.emit('globe-poi-favs', undefined, favourite);
    } else if (store.get('overlay') === 'capAlerts') {
      void this.openWarnings(place);
    } else if (plugins.detail.isOpen) {
      markers.hereMark.set(place);
      broadcast.emit('globe-detail', { ...place, source: 'singleclick' });
    } else {
      markers.picker.show(place);
    }
  }

  /**
   * Gives what brings the flat map, once it is back, to the place to which the user has turned the globe, with its
   * picker where the globe's stood.
   */
  getHandOver(): () => void {
    const { control, markers, poseOfMap } = this;
    const coords = this.getMapCoords();
    const picked = markers.picker.place;
    const isInView = !picked || map.map.getBounds().contains([picked.lat, picked.lon]);
    const isUntouched = poseOfMap !== undefined && isNear(control.goal, poseOfMap) && isInView;
    return () => {
      if (isUntouched) {
        map.updateMapCoords();
      } else {
        store.set('mapCoords', coords);
        map.centerMap(coords);
      }
      if (picked) broadcast.emit('rqstOpen', flatPicker, { ...picked });
    };
  }

  release(): void {
    this.events.removeListeners();
    this.forgetLastPlace();
  }

  private getMapCoords() {
    const { control } = this;
    const zoom = utils.clamp(Math.round(control.scaleToZoom(control.scale, control.tilt)), 4, 11);
    return { source: 'globe', ...dirToPlace(control.dirToCam), zoom } as const;
  }

  /** What is still under way for an earlier place must not take the place of a newer one. */
  private forgetLastPlace(): void {
    clearTimeout(this.pickerTimer);
    this.lookup.abort();
    this.lookup = new AbortController();
  }

  private hideMarker(): void {
    if (!isDetailOpened()) this.markers.hereMark.hide();
  }

  private showAt(place: LatLon, source = ''): void {
    this.forgetLastPlace();
    this.markers.picker.hide();
    this.markers.hereMark.set(place);
    if (sourcesToFlyTo.includes(source)) this.flyTo(place);
  }

  private showPicker(place: LatLon): void {
    this.forgetLastPlace();
    this.markers.hereMark.hide();
    this.markers.picker.show(place);
  }

  private flyTo(place: LatLon): void {
    this.turnTo(getPose(place, flightScale));
  }

  private turnTo(pose: GlobePose): void {
    this.control[prefersStillness() ? 'jumpTo' : 'flyTo'](pose);
  }

  private async showAirport(icao: string, source?: string): Promise<void> {
    this.forgetLastPlace();
    const { poseOfMap } = this;
    const { signal } = this.lookup;
    // The airport's pane tells what has gone wrong.
    const answer = await http
      .get(`/airports/adinfo/${encodeURIComponent(icao)}`, { shape: airportShape })
      .catch(() => null);
    if (!answer || signal.aborted) return;
    // The pane may have found it first, and has then brought it to where its sheet leaves room.
    this.showAt(answer.data.info, poseOfMap === this.poseOfMap ? source : undefined);
  }

  /** After a failure the pane opens, too: it says so, where silence would pass for no warning. */
  private async openWarnings(place: LatLon): Promise<void> {
    const { signal } = this.lookup;
    const answer = await getCapAlerts(place.lat, place.lon).catch(() => null);
    if (answer?.status === 204 || signal.aborted) return;
    broadcast.emit('rqstOpen', 'cap-alerts-detail', place);
    this.markers.hereMark.set(place);
  }
}

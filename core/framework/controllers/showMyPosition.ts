/*
 * Follows the device's position and draws it on the map as a dot, an arrow or a ruler of the next
 * ten minutes. `start` opens a watch of the host's plugin or else of the browser, and both deliver
 * to `onPosition`, which places the marker, picks its look, centres the map if that is still
 * wanted and stores the place. Fast fixes take the direction from the fix itself; otherwise the
 * compass gives it where the host has one. The state is the module's own, so there is one marker
 * at a time, and `stop` takes it away.
 */
import { DivIcon, Marker } from '@tessera';
import { getGPSlocation, type GpsOptions } from '../../foundation/host/geolocation';
import { store } from '../../foundation/settings/store';
import type { LocationRecord } from '../../foundation/settings/StoreValues';
import { getNativePlugin, throttle, tsMinute } from '../../foundation/utils';
import { map, noteLedPlace } from '../../render/map/map';
import { noteCourse } from '../course';

interface Fix {
  coords: {
    latitude: number;
    longitude: number;
    speed?: number | null;
    /** Degrees from north; some hosts call it `course`. */
    heading?: number | null;
    course?: number | null;
  };
}

interface PositionPlugin {
  watchPosition: (options: object, callback: (fix: Fix | null, error?: unknown) => void) => Promise<string>;
  clearWatch: (options: { id: string }) => Promise<void>;
}

interface CompassPlugin {
  watchHeading: (
    options: object,
    callback: (answer: { heading?: number } | null, error?: unknown) => void,
  ) => Promise<string>;
  clearWatch: (options: { id: string }) => Promise<void>;
}

interface Motion {
  heading: number;
  speed: number;
  lat: number;
}

/**
 * A dot has no direction, a heading comes from the compass, and motion comes from fixes with
 * enough speed and a course.
 */
type Look = 'dot' | 'heading' | 'motion';
type Mode = 'none' | 'once' | 'continuous';

/**
 * Times are in milliseconds. The browser knows no `interval` and ignores it.
 */
const watchOptions = { enableHighAccuracy: true, timeout: 30_000, maximumAge: 0, interval: 20_000 };
const equatorMetres = 40_075_016.686;
const rulerSeconds = 600;
/**
 * In m/s; anything slower counts as rest.
 */
const slowestMotion = 1;
const restMs = 30_000;
const rulerTextMs = 10_000;
const onceMs = 2 * tsMinute;
const picture = (name: string) => `<img src="/img/maps/${name}.png" alt="">`;

const icons: Record<Look, DivIcon> = {
  dot: new DivIcon({
    className: 'icon-my-position',
    html: picture('actual-pos-no-heading'),
    iconSize: [16, 16],
    iconAnchor: [8, 8],
  }),
  heading: new DivIcon({
    className: 'icon-my-position',
    html: picture('actual-pos'),
    iconSize: [16, 36],
    iconAnchor: [8, 18],
  }),
  motion: new DivIcon({
    className: 'icon-in-motion',
    html: `<div class="motion-ruler"><span>10 min</span><span>5 min</span></div>${picture('actual-pos-flying3')}`,
    iconSize: [0, 0],
    iconAnchor: [0, 0],
  }),
};

/** Pixels that a speed in m/s covers on the map in ten minutes. */
export function rulerPx(speed: number, lat: number, zoom: number): number {
  // The world is 256 * 2 ** zoom pixels wide, and a pixel covers fewer metres away from the
  // equator. At latitude 0 and zoom 8 it covers about 611 m, so 20 m/s, or 12,000 m, give 20
  // pixels.
  const metresPerPixel = (equatorMetres * Math.cos((lat * Math.PI) / 180)) / (256 * 2 ** zoom);
  return Math.round((speed * rulerSeconds) / metresPerPixel);
}

/** A watch of the host or the browser, which ends even when its id comes after the end. */
class Watch {
  private clear: (() => void) | undefined;
  /**
   * Grows with every start and stop, so that a late answer can tell whether it still counts. A
   * start makes it 2; a stop before the id comes makes it 3, and the id of run 2 is then ended on
   * arrival.
   */
  private run = 0;

  get isRunning(): boolean {
    return this.clear !== undefined;
  }

  start<Id>(begin: () => Id | Promise<Id>, end: (id: Id) => unknown): void {
    this.stop();
    const run = ++this.run;
    // Makes `isRunning` true while the id is awaited, so that a second compass is not started
    // meanwhile.
    this.clear = () => {};
    void Promise.resolve(begin()).then(
      (id) => {
        if (run === this.run) this.clear = () => void end(id);
        else void end(id);
      },
      (error: unknown) => {
        console.log('Error getting position:', error);
        // A late failure of an earlier run must not mark the newer watch as ended.
        if (run === this.run) this.clear = undefined;
      },
    );
  }

  stop(): void {
    this.run += 1;
    this.clear?.();
    this.clear = undefined;
  }
}

const position = new Watch();
const compass = new Watch();

let mode: Mode = 'none';
let look: Look = 'dot';
let marker: Marker | null = null;
let motion: Motion | null = null;
/** A watch that was refused is over, and the user may have allowed it since. */
let hasFailed = false;
/** While the map is to be centred on the first fix. A device may take long to find itself. */
let hasGoneOn: (() => boolean) | null = null;
let hasRulerText = true;
let onceTimer: ReturnType<typeof setTimeout> | undefined;
let restTimer: ReturnType<typeof setTimeout> | undefined;
let textTimer: ReturnType<typeof setTimeout> | undefined;

const setVariable = (name: string, value: string) => marker?.getElement()?.style.setProperty(name, value);

function setLook(next: Look): void {
  if (look === next) return;
  look = next;
  marker?.setIcon(icons[next]);
}

/**
 * Also runs after a zoom, as the same distance then takes another number of pixels.
 */
function drawMotion(): void {
  if (!motion || look !== 'motion') return;
  setVariable('--heading', `${Math.floor(motion.heading)}deg`);
  setVariable('--distance', `${rulerPx(motion.speed, motion.lat, map.getZoom())}px`);
}

/**
 * Called for every slow fix, so a compass that runs already is left alone.
 */
function startCompass(): void {
  const plugin = getNativePlugin<CompassPlugin>('KovraCompassPlugin');
  if (!plugin || compass.isRunning) return;
  const onHeading = throttle((answer: { heading?: number } | null, error?: unknown) => {
    // A reading may still arrive when motion has taken over the icon or the marker has gone.
    if (look === 'motion' || !marker) return;
    const heading = error ? undefined : answer?.heading;
    setLook(typeof heading === 'number' ? 'heading' : 'dot');
    if (typeof heading === 'number') setVariable('--heading', `${Math.floor(heading)}deg`);
  }, 300);
  compass.start(
    () => plugin.watchHeading({ enableHighAccuracy: true }, onHeading),
    (id) => plugin.clearWatch({ id }),
  );
}

/**
 * Comes at once with a slow fix, or by timer when no moving fix has come for 30 seconds. The
 * ruler's text is allowed again for the next motion.
 */
function rest(): void {
  clearTimeout(restTimer);
  clearTimeout(textTimer);
  motion = null;
  hasRulerText = true;
  setLook('dot');
  marker?.getElement()?.classList.remove('hide-text');
  startCompass();
}

function move(next: Motion): void {
  motion = next;
  if (look !== 'motion') {
    compass.stop();
    setLook('motion');
    if (hasRulerText) {
      hasRulerText = false;
      textTimer = setTimeout(() => marker?.getElement()?.classList.add('hide-text'), rulerTextMs);
    }
  }
  drawMotion();
  clearTimeout(restTimer);
  // Each moving fix puts the rest off anew.
  restTimer = setTimeout(rest, restMs);
}

/**
 * Takes the plugins' answers as they are; the browser's errors reach it with null as the fix.
 */
export function onPosition(fix?: Fix | null, error?: unknown): void {
  if (error || !fix) {
    console.log('Error getting position:', error);
    hasFailed = true;
    return;
  }
  hasFailed = false;
  // A fix can still arrive after `stop`, and would otherwise bring the marker back.
  if (mode === 'none') return;
  const { latitude: lat, longitude: lon, speed, heading } = fix.coords;
  const course = 'course' in fix.coords ? fix.coords.course : heading;

  if (marker) marker.setLatLng([lat, lon]);
  else
    marker = new Marker([lat, lon], { icon: icons[look], zIndexOffset: 5000, interactive: false }).addTo(map);

  // A browser may give null for an unknown speed or heading, and NaN for the heading of a device
  // that stands still.
  if (speed != null && speed >= slowestMotion && course != null && !Number.isNaN(course)) {
    move({ heading: course, speed, lat });
  } else if (look === 'motion') rest();
  else startCompass();

  // Zooms in to at least 8 but never out: 5 becomes 8, while 11 stays.
  if (hasGoneOn && !hasGoneOn()) {
    map.setView([lat, lon], Math.max(map.getZoom(), 8));
    noteLedPlace({ lat, lon });
  }
  // Only the first fix may move the map; later ones move just the marker.
  hasGoneOn = null;
  store.set('gpsLocation', { lat, lon, source: 'gps', ts: Date.now() } as LocationRecord);
}

function watchPosition(): boolean {
  const name = /huawei/i.test(navigator.userAgent) ? 'HmsGeolocation' : 'Geolocation';
  const plugin = getNativePlugin<PositionPlugin>(name);
  if (plugin) {
    position.start(
      () => plugin.watchPosition(watchOptions, onPosition),
      (id) => plugin.clearWatch({ id }),
    );
    return true;
  }
  const { geolocation } = navigator;
  if (!geolocation) return false;
  position.start(
    () => geolocation.watchPosition(onPosition, (error) => onPosition(null, error), watchOptions),
    (id) => geolocation.clearWatch(id),
  );
  return true;
}

/** Shows where the device is, until stopped; once only centres the map and ends after two minutes. */
export function start(isOnce = false): void {
  // A request for one position does not cut short a continuous watch.
  const wanted: Mode = mode === 'continuous' || !isOnce ? 'continuous' : 'once';
  // A refusal comes through the callback and leaves `isRunning` true, so `hasFailed` is needed to
  // let a new start through.
  if (mode === wanted && position.isRunning && !hasFailed) return;
  clearTimeout(onceTimer);
  // Added only when coming from `none`, so repeated starts do not add the listener again; `stop`
  // removes it.
  if (mode === 'none') map.on('zoomend', drawMotion);
  mode = wanted;
  hasFailed = false;
  hasGoneOn = isOnce ? noteCourse() : null;
  store.set('showMyPosition', true);
  if (!watchPosition()) {
    console.log('Geolocation is not supported by this browser.');
    stop();
  } else if (mode === 'once') {
    onceTimer = setTimeout(stop, onceMs);
  }
}

export function stop(): void {
  mode = 'none';
  for (const timer of [onceTimer, restTimer, textTimer]) clearTimeout(timer);
  position.stop();
  compass.stop();
  map.off('zoomend', drawMotion);
  marker?.remove();
  marker = null;
  motion = null;
  look = 'dot';
  hasRulerText = true;
  store.set('showMyPosition', false);
}

/**
 * The promise comes from a separate request, not from the marker's watch, which goes on until its
 * own timer or `stop` ends it.
 */
export function getPositionAndDisplayMarker(options: GpsOptions = {}): Promise<LocationRecord> {
  start(true);
  return getGPSlocation(options);
}

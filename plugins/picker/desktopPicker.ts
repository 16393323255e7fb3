import { broadcast, EventManager, map, picker, store, utils, type LatLon } from '@kovraCore';
import { DivIcon, Marker } from '@tessera';
import { flushSync, mount, unmount } from 'svelte';
import { FlagReading } from './FlagReading.svelte';
import PickerFlag from './PickerFlag.svelte';

interface OpenParams extends LatLon {
  source?: string;
  /** Where a click was, in pixels of the map's container. */
  x?: number;
  y?: number;
  noEmit?: boolean;
}

/** Clicks nearer to the map's edges are meant for something else. */
const edges = { top: 60, right: 60, bottom: 100, left: 60 };
/** Pixels that the flag takes above its place and to the right of it. */
const flagSize = { width: 250, height: 190 };

const { emitter } = picker;

interface ShownFlag {
  marker: Marker;
  reading: FlagReading;
  remove: () => void;
}

let shown: ShownFlag | null = null;

const getPlace = ({ marker }: Pick<ShownFlag, 'marker'>): LatLon => {
  const { lat, lng } = marker.getLatLng().wrap();
  return { lat, lon: lng };
};

/** The flag's place for whoever is opened there; nothing without a flag. */
export const getParams = () => shown && { ...getPlace(shown), source: 'picker' };

function isAtEdge({ source, x, y }: OpenParams): boolean {
  if (source !== 'singleclick' || x === undefined || y === undefined) return false;
  const { x: width, y: height } = map.map.getSize();
  return x < edges.left || x > width - edges.right || y < edges.top || y > height - edges.bottom;
}

/** The width of the map at a height, up to the controls in its lower corner. */
function getFreeWidth(y: number): number {
  const controls = utils.$('#plugin-rhbottom')?.getBoundingClientRect();
  if (!controls?.width || y <= controls.top) return map.map.getSize().x;
  // Beside a side pane the map is shifted.
  return controls.left - map.map.getContainer().getBoundingClientRect().left;
}

/** Moves the map so far that all of the flag can be read. */
function makeRoom({ x = 0, y = flagSize.height }: OpenParams): void {
  const offset = [
    Math.max(0, x + flagSize.width - getFreeWidth(y)),
    Math.min(0, y - flagSize.height),
  ] as const;
  if (offset[0] || offset[1]) map.map.panBy([...offset]);
}

const close = () => broadcast.emit('rqstClose', 'picker');

function openForecast(): void {
  broadcast.emit('rqstOpen', 'detail', getParams());
  close();
}

function setDragging(isDragged: boolean): void {
  store.set('pickerDragging', isDragged);
  document.body.classList.toggle('picker-dragging', isDragged);
}

/** Keeps the flag on the copy of the world that is in view. */
function followMap(marker: Marker): void {
  const { lat, lng } = marker.getLatLng();
  const turns = Math.round((map.map.getCenter().lng - lng) / 360);
  if (turns) marker.setLatLng([lat, lng + 360 * turns]);
}

export const atNamesClass = 'picker-at-names';

/** What gives way to the flag, whose buttons would lie under it: the logo and the names of the map's layers. */
const obstacles = { 'picker-at-logo': '#home-logo', [atNamesClass]: '#plugin-rhpane-top' };

function clearObstacles(): void {
  // Folded names would measure as if the flag had room beside them.
  document.body.classList.remove(atNamesClass);
  const flag = utils.$('.picker-flag')?.getBoundingClientRect();
  for (const [pageClass, selector] of Object.entries(obstacles)) {
    const other = utils.$(selector)?.getBoundingClientRect();
    const isCovered =
      flag &&
      other &&
      flag.left < other.right &&
      // The flag grows with what it tells.
      flag.left + flagSize.width > other.left &&
      flag.top < other.bottom &&
      flag.bottom > other.top;
    document.body.classList.toggle(pageClass, Boolean(isCovered));
  }
}

function createFlag({ lat, lon }: LatLon): ShownFlag {
  const target = document.createElement('div');
  const icon = new DivIcon({ className: 'picker-icon', html: target, iconSize: [0, 0], iconAnchor: [0, 0] });
  const marker = new Marker([lat, lon], { icon, draggable: true, keyboard: false, zIndexOffset: 1000 });
  const reading = new FlagReading(() => getPlace({ marker }));
  const component = mount(PickerFlag, { target, props: { reading, openForecast } });
  flushSync();
  marker.addTo(map.map);
  const stopReading = reading.start();

  marker.on('dragstart', () => {
    setDragging(true);
    reading.startDrag();
  });
  marker.on('drag', () => reading.followDrag());
  marker.on('dragend', () => {
    setDragging(false);
    reading.endDrag();
    clearObstacles();
    emitter.emit('pickerMoved', getParams()!);
  });
  const events = new EventManager();
  events.addEngineListener(map.map, 'drag', () => followMap(marker));
  events.addEngineListener(map.map, 'moveend', clearObstacles);
  // The layers are arranged anew when a pane below them comes or goes.
  const observer = new ResizeObserver(clearObstacles);
  const layers = utils.$(obstacles[atNamesClass]);
  if (layers) observer.observe(layers);

  const remove = () => {
    observer.disconnect();
    events.removeListeners();
    stopReading();
    void unmount(component);
    marker.remove();
    setDragging(false);
    document.body.classList.remove(...Object.keys(obstacles));
  };
  return { marker, reading, remove };
}

/** At every open; an open picker moves. */
export function onopen(params?: OpenParams): void {
  if (!utils.isValidLatLonObj(params)) return;
  if (isAtEdge(params)) {
    if (!shown) close();
    return;
  }
  const isNew = !shown;
  if (shown) {
    shown.marker.setLatLng([params.lat, params.lon]);
    shown.reading.refreshSoon();
  } else {
    shown = createFlag(params);
  }
  clearObstacles();
  if (params.source === 'singleclick') makeRoom(params);
  if (!params.noEmit) emitter.emit(isNew ? 'pickerOpened' : 'pickerMoved', getParams()!);
}

export function ondestroy(): void {
  if (!shown) return;
  shown.remove();
  shown = null;
  store.set('pickerLocation', null);
  emitter.emit('pickerClosed');
}

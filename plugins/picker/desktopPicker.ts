import {
  broadcast,
  EventManager,
  format,
  interpolator,
  map,
  overlays,
  picker,
  store,
  trans,
  utils,
  type LatLon,
} from '@kovraCore';
import { DivIcon, DomEvent, Marker } from '@tessera';
import { glyphs } from '../shared/glyph/index';

interface OpenParams extends LatLon {
  noEmit?: boolean;
}

const { emitter } = picker;
const events = new EventManager();

let marker: Marker | null = null;
let latestRead = 0;

function createButton(className: string, icon: string, label: string, onClick: () => void) {
  const button = document.createElement('button');
  button.type = 'button';
  button.className = className;
  button.dataset.icon = icon;
  button.title = label;
  button.addEventListener('click', onClick);
  return button;
}

const getParams = () => {
  const { lat, lng } = marker!.getLatLng().wrap();
  return { lat, lon: lng, source: 'picker' };
};

const close = () => broadcast.emit('rqstClose', 'picker');

function openForecast() {
  broadcast.emit('rqstOpen', 'detail', getParams());
  close();
}

/** The flag on its pole; its lower left corner is the place. */
function createFlag(): HTMLElement {
  const flag = document.createElement('div');
  flag.className = 'picker-flag';
  const content = document.createElement('div');
  content.className = 'picker-flag__content chrome';
  const value = document.createElement('div');
  value.className = 'picker-flag__value';
  content.append(
    value,
    createButton('picker-flag__forecast', glyphs.forecast, trans.t.D_FCST, openForecast),
    createButton('picker-flag__close', glyphs.close, 'close', close),
  );
  flag.append(content);
  DomEvent.disableClickPropagation(content);
  return flag;
}

/** Writes the weather at the place into the flag; answers that a newer read has overtaken don't count. */
async function refresh() {
  const read = ++latestRead;
  const sample = await interpolator.getLatLonInterpolator();
  if (!marker) return;
  const values = await sample?.(getParams());
  const element = marker?.getElement()?.querySelector('.picker-flag__value');
  if (read !== latestRead || !element || values === undefined) return;
  element.innerHTML = values
    ? overlays[store.get('overlay')].createPickerHTML(values, format.getDirFunction())
    : trans.t.DATA_NOT_AVBL;
}

export function onopen(params?: OpenParams): void {
  if (!utils.isValidLatLonObj(params)) return;
  const { lat, lon, noEmit } = params;
  const isNew = !marker;
  if (marker) marker.setLatLng([lat, lon]);
  else {
    const icon = new DivIcon({ className: 'picker-icon', html: createFlag(), iconSize: [0, 0] });
    marker = new Marker([lat, lon], { icon, zIndexOffset: 1000 }).addTo(map.map);
    events.addBroadcastListener('redrawFinished', refresh);
    events.addBroadcastListener('metricChanged', refresh);
  }
  store.set('pickerLocation', { lat, lon });
  void refresh();
  if (!noEmit) emitter.emit(isNew ? 'pickerOpened' : 'pickerMoved', getParams());
}

export function ondestroy(): void {
  if (!marker) return;
  latestRead += 1;
  events.removeListeners();
  marker.remove();
  marker = null;
  store.set('pickerLocation', null);
  emitter.emit('pickerClosed');
}

import { Evented } from './Evented';
import type { LatLon } from '../settings/StoreValues';
import { wrapLongitude } from '../utils/positions';

/** `high` for a screen that takes them while it is in sight, `low` for a layer's control, whose layer is on the map anyway. */
export type SingleclickPriority = 'high' | 'low';

export interface SingleclickPayload extends LatLon {
  /** Place in the map's container, in pixels. */
  x: number;
  y: number;
  source: 'singleclick';
}

/** The screens that take the map's clicks while they are open. */
export type SingleclickReceiver =
  | 'detail'
  | 'sounding'
  | 'rplanner'
  | 'distance-desktop'
  | 'cap-alerts'
  | 'avalanche-danger'
  | `kovra-plugin-${string}`;

/** `click` is for everybody: no screen has asked for the map's clicks. */
export type SingleclickEvents = Record<SingleclickReceiver | 'click', [click: SingleclickPayload]> & {
  /** A click on a point of interest of that type; city labels have the type `label`. */
  [poi: `poi-${string}`]: [element: HTMLElement];
};

/** What the map facade tells of a click. */
export interface MapClick {
  containerPoint: { x: number; y: number };
  latlng: { lat: number; lng: number };
  originalEvent?: Event;
}

/** Every click on the flat map becomes exactly one event here, named after whoever it is meant for. */
export const singleclick = new Evented<SingleclickEvents>({ ident: 'singleclick' });

interface Receiver {
  name: SingleclickReceiver;
  isInSight: () => boolean;
}

/** Who wants the map's clicks, the newest first. */
const receivers: Record<SingleclickPriority, Receiver[]> = { high: [], low: [] };

/** Sends the map's clicks to the event of that name until `release`, or until somebody later asks for them. */
export function register(
  name: SingleclickReceiver,
  priority: SingleclickPriority,
  isInSight = () => true,
): void {
  release(name, priority);
  receivers[priority].unshift({ name, isInSight });
}

export function release(name: SingleclickReceiver, priority: SingleclickPriority): void {
  receivers[priority] = receivers[priority].filter((receiver) => receiver.name !== name);
}

/** Takes a click of the map. */
export function opener({ containerPoint, latlng, originalEvent }: MapClick): void {
  const target = originalEvent?.target as Element | null | undefined;
  const marker = target?.closest?.<HTMLElement>('[data-poi]');
  if (marker?.dataset.poi) {
    singleclick.emit(`poi-${marker.dataset.poi}`, marker);
    return;
  }
  const { x, y } = containerPoint;
  const { lat, lng } = latlng;
  const receiver = receivers.high.find(({ isInSight }) => isInSight()) ?? receivers.low[0];
  singleclick.emit(receiver?.name ?? 'click', { x, y, lat, lon: wrapLongitude(lng), source: 'singleclick' });
}

import { broadcast, metrics, rootScope, store } from '@kovraCore';
import { derived, get, writable, type Readable } from 'svelte/store';
import type { MeasuredRoute, RouteView } from '../../shared/routes/route-line/index';
import { componentStoreAdapter } from '../../shared/state/component-store-adapter/index';
import { isFlyingView } from './views';

const forGood = { unbindOnDestroy: false };

/** The unit of a quantity: the user's choice, else that of the country, which the app may learn late. */
export const metricStore = (ident: keyof typeof metrics): Readable<string> => ({
  subscribe(callback) {
    callback(metrics[ident].metric);
    const listener = broadcast.on('metricChanged', () => callback(metrics[ident].metric));
    return () => broadcast.off(listener);
  },
});

export const rpWaypoints = writable<MeasuredRoute>({ points: [], totalDistance: 0 });

export const rpView = writable<RouteView>('elevation');

const speedEnabled = writable(store.get('rplannerSpeedEnabled'));

/** Whether the time that the trip takes counts. What is set here is kept for the next start. */
export const rpSpeedEnabled = {
  subscribe: speedEnabled.subscribe,
  set(isEnabled: boolean): void {
    speedEnabled.set(isEnabled);
    store.set('rplannerSpeedEnabled', isEnabled);
  },
};

/** Metres a second by view. */
export const rpMotionSpeed = writable(store.get('rplannerMotionSpeed'));

/** Travels with a wind of so many metres a second, for the route along its way alone; else as the user has chosen. */
export function setWindSpeed(speed?: number): void {
  const isGiven = speed !== undefined;
  rpMotionSpeed.set({
    ...store.get('rplannerMotionSpeed'),
    ...(isGiven && { vfr: speed, airgram: speed }),
  });
  speedEnabled.set(isGiven || store.get('rplannerSpeedEnabled'));
}

/** The speed of the current view in the user's unit. What is set here is kept for the next start. */
export const rpMotionSpeedConverted = {
  ...derived([rpMotionSpeed, rpView, metricStore('speed')], ([speeds, view, unit]) =>
    metrics.speed.convertNumber(speeds[view] ?? 0, view === 'boat' ? 1 : 0, unit),
  ),
  set(value: number): void {
    const change = { [get(rpView)]: metrics.speed.convertNumber(value, 12, undefined, true) };
    rpMotionSpeed.update((speeds) => ({ ...speeds, ...change }));
    store.set('rplannerMotionSpeed', { ...store.get('rplannerMotionSpeed'), ...change });
  },
};

/** Milliseconds; 0 while the speed does not count. */
export const rpTsDuration = derived(
  [rpWaypoints, rpMotionSpeed, rpView, rpSpeedEnabled],
  ([{ totalDistance }, speeds, view, isEnabled]) => {
    const speed = speeds[view] ?? 0;
    return isEnabled && speed > 0 ? Math.round((totalDistance / speed) * 1000) : 0;
  },
);

/** The share of the route, from 0 to 1, that is pointed at on the chart. */
export const rpHoverPosition = writable<number | null>(null);

/** While the route of a file is on its way. */
export const rpIsImporting = writable(false);

/** Whether the window with the waypoints and the route's actions is open. */
export const rpRouteDetail = writable(false);

/** On touch screens a line marks the chart's middle, until a pointer is used. */
export const showMobileMarker = writable(rootScope.isMobileOrTablet);

/** Where wind symbols show the direction of travel: 90 to the right, 0 up; null leaves north up. */
export const rpDirCorrection = derived(
  [rpView, componentStoreAdapter('rplannerDir', forGood)],
  ([view, dir]) => (isFlyingView(view) ? 90 : { horizontal: 90, vertical: 0, north: null }[dir]),
);

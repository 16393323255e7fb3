import { store } from '../settings/store';

/** Notes where the user left off, for a start at the last place and overlay. */
function saveStartupMemory(): void {
  const position = store.get('mapCoords');
  if (store.get('startUp') === 'last' && position) store.set('startUpLastPosition', position);
  if (store.get('startUpLastOverlay')) {
    store.set('startUpOverlay', store.get('overlay'));
    store.set('startUpLastProduct', store.get('product'));
  }
}

/** Alerts and forecasts by notification need the user's own hours. */
export function recordTimezone(): void {
  store.set('lastTimezoneOffset', new Date().getTimezoneOffset(), { forceChange: true });
  const write = (notifications = store.get('notifications')) => {
    if (!notifications) return false;
    store.off('notifications', write);
    const usedTimezoneName = Intl.DateTimeFormat().resolvedOptions().timeZone;
    // The later write wins on all devices: one that changes nothing could undo what another has still to send.
    if (notifications.usedTimezoneName !== usedTimezoneName)
      store.set('notifications', { ...notifications, usedTimezoneName }, { forceChange: true });
    return true;
  };
  if (!write()) store.on('notifications', write);
}

/** Counts this start, so it comes before whatever sends the count (`authParams`). */
export function init(): void {
  store.set('sessionCounter', Number(store.get('sessionCounter')) + 1);
  addEventListener('beforeunload', saveStartupMemory);
  document.addEventListener('visibilitychange', saveStartupMemory);
}

/*
 * Keeps the device's open problems in the store under `unresolvedErrors` and takes off those that
 * the host's plugin reports as mended. A problem is listed first and checked afterwards, so it
 * stays open until an answer clears it, also where no host can answer. Dismissed ids go to
 * `closedErrors`, which `add` consults, whereas a problem that was merely resolved may be listed
 * again.
 */
import { broadcast } from '../events/broadcast';
import { logError } from '../network/errors';
import { platform } from '../page/rootScope';
import { store } from '../settings/store';
import type { ShowableError } from '../settings/StoreValues';
import { getNativePlugin } from '../utils';

type Check = () => Promise<{ status: string }>;

interface ServicesPlugin {
  isGpsEnabled: Check;
  getLocationPermissions: Check;
  getBackgroundLocationPermission: Check;
  getNotificationPermissions: Check;
  getWidgetNotificationPermissions: Check;
  /**
   * Optional: a host without it yields no answer, and a battery problem then stays listed.
   */
  getBatteryUsagePermissions?: Check;
}

interface ErrorCheck {
  call: keyof ServicesPlugin;
  /** Names the check in the log. */
  name: string;
  /** The answers by which the problem is mended; "authorized" by default. */
  mended?: string[];
}

/**
 * Looked up by id before the category is. BACKGROUND_LOCATION_1 therefore needs `authorized`,
 * while `authorizedWhenInUse` is enough for a location problem that has no entry here.
 */
const checksByError: Record<string, ErrorCheck> = {
  LOC_1: { call: 'isGpsEnabled', name: 'checkLocationServices' },
  BACKGROUND_LOCATION_1: { call: 'getBackgroundLocationPermission', name: 'checkLocationServices' },
  WIDGET_NOTIFICATION_1: {
    call: 'getWidgetNotificationPermissions',
    name: 'checkNotificationServicesForWidgets',
  },
};

const checksByCategory: Record<string, ErrorCheck> = {
  location: {
    call: 'getLocationPermissions',
    name: 'checkLocationServices',
    mended: ['authorized', 'authorizedWhenInUse', 'authorizedAlways'],
  },
  notification: { call: 'getNotificationPermissions', name: 'checkNotificationServices' },
  battery: { call: 'getBatteryUsagePermissions', name: 'checkBatteryServices' },
};

const getHost = () => getNativePlugin<ServicesPlugin>('KovraServicesPlugin');

const keepOpen = (isOpen: (problem: ShowableError) => boolean) =>
  store.set('unresolvedErrors', store.get('unresolvedErrors').filter(isOpen), { forceChange: true });

export function getUnresolvedErrors(): ShowableError[] {
  return store.get('unresolvedErrors');
}

/** Lists a problem of the device that the user can mend, unless they have dismissed it. */
export function add(problem: ShowableError): void {
  const { errorId } = problem;
  const open = getUnresolvedErrors();
  if (store.get('closedErrors').includes(errorId) || open.some((other) => other.errorId === errorId)) return;
  // Must precede the check, whose `resolve` can only take off what is already listed.
  store.set('unresolvedErrors', [...open, problem], { forceChange: true });
  void checkError(problem);
}

/** Asks the host whether the problem is mended. */
export async function checkError(problem: ShowableError): Promise<void> {
  const { errorId, category } = problem;
  // Goes out before the host is looked for, so it needs neither a check nor a plugin.
  if (category === 'iCloud') broadcast.emit('favChanged');
  const check = checksByError[errorId] ?? checksByCategory[category];
  const host = check && getHost();
  if (!host) return;
  try {
    const answer = await host[check.call]?.();
    // No answer, or a status outside the list, leaves the problem open, as does a call that
    // throws.
    if (answer && (check.mended ?? ['authorized']).includes(answer.status)) resolve(errorId);
  } catch (error) {
    logError('ShowableErrorsService', `ShowableErrorsService ${check.name} error`, error);
  }
}

/** Dismisses a problem for good. */
export function close(errorId: string): void {
  resolve(errorId);
  store.set('closedErrors', [...store.get('closedErrors'), errorId], { forceChange: true });
}

export function resolve(errorId: string): void {
  keepOpen((problem) => problem.errorId !== errorId);
}

export function resolveCategory(category: string): void {
  keepOpen((problem) => problem.category !== category);
}

/** Android's permissions are checked at every start; in a browser nobody could tell whether they are missing. */
export function init(): void {
  if (platform !== 'android' || !getHost()) return;
  // Has no entry by id, so the check of its category answers for it; the two below have checks of
  // their own. Each is listed at once and vanishes when the host says `authorized`.
  add({ errorId: 'BATTERY_1', category: 'battery' });
  add({ errorId: 'BACKGROUND_LOCATION_1', category: 'location' });
  add({ errorId: 'WIDGET_NOTIFICATION_1', category: 'notification' });
}

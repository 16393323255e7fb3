import { errors, liveAlerts, rootScope, store, utils, type LatLon } from '@kovraCore';
import type { LiveServiceKey, LiveServices } from '../../shared/alerts/alert-record/index';
import { liveAlertServices } from '../../shared/alerts/live-alert-services/index';
import type { Retryable } from '../../shared/state/latest-load/index';
import {
  checkPermissions,
  MissingHostError,
  requirePlugin,
  type LivePermissions,
  type NotificationInfo,
} from './livePermissions';

/** What the servers keep of a phone that wants to be warned where it is. */
export interface LocationEntity extends Partial<LatLon> {
  locationEntityId: string;
  deviceToken?: string;
  services: LiveServices;
}

/** The position by which the host goes back to following the device. */
const noPosition = { lat: 999, lon: 999 };

const withAllServices = (services?: LiveServices): LiveServices =>
  Object.fromEntries(liveAlertServices.map(({ key }) => [key, services?.[key] ?? { enabled: false }]));

export const isAnyEnabled = (services: LiveServices): boolean =>
  Object.values(services).some(({ enabled }) => enabled);

const getTracker = () => requirePlugin('KovraNotificationLocationPlugin');

/** The live alerts for the device's own, moving position. */
export class DeviceAlerts implements Retryable {
  entity = $state.raw<LocationEntity>();
  /** What the switches show: ahead of the entity while a change is on its way. */
  switches = $state.raw<LiveServices>();
  permissions = $state.raw<LivePermissions>();
  isAsking = $state(false);
  loadFailure = $state.raw<{ text: string; lacksHost: boolean }>();
  errorText = $state('');
  #info: NotificationInfo | undefined;
  #request: AbortController | undefined;
  #checks = 0;

  /** Loads what the servers know of the device. */
  readonly retry = async (): Promise<void> => {
    if (this.isAsking) return;
    this.isAsking = true;
    try {
      requirePlugin('App');
      const tracker = getTracker();
      requirePlugin('KovraServicesPlugin');
      await this.checkPermissions();
      this.#info = await tracker.getInfo();
      this.#keep(await this.#loadOrCreateEntity(this.#info));
      this.loadFailure = undefined;
    } catch (error) {
      const lacksHost = error instanceof MissingHostError;
      // A browser has no host, and that is no fault.
      if (!lacksHost) errors.logError('liveAlerts', 'Failed to load the live alerts of this device', error);
      this.loadFailure = { text: utils.getErrorMessage(error), lacksHost };
    }
    this.isAsking = false;
  };

  readonly checkPermissions = async (): Promise<void> => {
    const own = ++this.#checks;
    this.errorText = '';
    try {
      const permissions = await checkPermissions();
      if (own !== this.#checks) return;
      this.permissions = permissions;
      await this.#tellNewToken();
    } catch (error) {
      this.#fail('liveAlertsPermissionsCheck', error);
    }
  };

  /** Runs a dialog or the settings of the system, and looks what the user has allowed there. */
  async ask(openDialog: () => Promise<unknown>): Promise<void> {
    await openDialog().catch((error: unknown) =>
      errors.logError('liveAlerts', 'Failed to ask for a permission', error),
    );
    await this.checkPermissions();
  }

  /** A newer change takes the place of the one under way, and carries that one's wish too. */
  async switchService(key: LiveServiceKey, enabled: boolean): Promise<void> {
    if (!this.#info) return;
    const { locationEntityId, deviceToken } = this.#info;
    this.errorText = '';
    this.#request?.abort();
    const { signal } = (this.#request = new AbortController());
    this.switches = { ...this.switches, [key]: { enabled } };
    try {
      const wish = { deviceToken, language: store.get('usedLang'), services: this.switches };
      const entity = await liveAlerts.upsertLocationEntity<LocationEntity>(locationEntityId, wish, {
        abortSignal: signal,
      });
      if (signal.aborted) return;
      this.#keep(entity);
      if (!isAnyEnabled(this.switches)) return await getTracker().stopUpdateService();
      await getTracker().startUpdateService();
      await this.checkPermissions();
    } catch (error) {
      if (signal.aborted) return;
      // The servers may have done as asked all the same, also with a change that this one took the place of.
      const entity = await liveAlerts
        .getLocationEntity<LocationEntity>(locationEntityId)
        .catch(() => undefined);
      if (signal.aborted) return;
      if (entity) this.#keep(entity);
      else this.switches = this.entity?.services;
      this.#fail('liveAlertsToggle', error);
    }
  }

  /** For testers: pins the device to a place; without one it is followed again. */
  async useCustomPosition(position?: LatLon): Promise<void> {
    if (position && this.#info) {
      this.#keep(
        await liveAlerts.upsertLocationEntity(this.#info.locationEntityId, { ...this.entity, ...position }),
      );
    }
    await getTracker().useCustomLocation(position ?? noPosition);
  }

  /** The host may have a token only since the user has allowed notifications. */
  async #tellNewToken(): Promise<void> {
    if (!this.#info) return;
    const info = await getTracker().getInfo();
    const { deviceToken, locationEntityId } = info;
    if (deviceToken && deviceToken !== this.#info.deviceToken)
      await liveAlerts.upsertLocationEntity(locationEntityId, { deviceToken });
    this.#info = info;
  }

  async #loadOrCreateEntity({ locationEntityId, deviceToken }: NotificationInfo): Promise<LocationEntity> {
    try {
      return await liveAlerts.getLocationEntity(locationEntityId);
    } catch (error) {
      if (errors.getHttpErrStatus(error) !== 404) throw error;
      return liveAlerts.upsertLocationEntity(locationEntityId, {
        deviceToken,
        language: store.get('usedLang'),
        platform: rootScope.platform,
        services: withAllServices(),
        units: { distance: store.get('metric_distance') ?? 'km' },
      });
    }
  }

  #keep(entity: LocationEntity): void {
    this.switches = withAllServices(entity.services);
    this.entity = { ...entity, services: this.switches };
  }

  #fail(moduleTag: string, error: unknown): void {
    errors.logError(moduleTag, 'Failed', error);
    this.errorText = utils.getErrorMessage(error);
  }
}

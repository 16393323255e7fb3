import { logError } from '../network/errors';
import { hostSettings } from './hostSettings';
import { logPage } from '../reports/log';
import { getErrorMessage, getNativePlugin } from '../utils';

export interface AppsFlyerPlugin {
  setOneLinkCustomDomain: (options: { domains: string[] }) => Promise<unknown>;
  initSDK: (options: Record<string, unknown>) => Promise<unknown>;
  logEvent: (event: { eventName: string; eventValue?: Record<string, unknown> }) => Promise<unknown>;
}

interface ServicesPlugin {
  getAppsflyerCredentials: () => Promise<{ appId?: string; devKey?: string } | undefined>;
}

const report = (text: string, error?: unknown) => logError('AppsFlyer', text, error);

/** The service that tells which advertisement led to an installation; null without the host. */
export let appsFlyer: AppsFlyerPlugin | null = null;
/** Settles when the service has started or has turned out to be absent. */
export let appsFlyerPromise: Promise<void> = Promise.resolve();

let isProductChangeLogged = false;

async function startAttribution(): Promise<void> {
  const host = getNativePlugin<ServicesPlugin>('KovraServicesPlugin');
  if (!host) report('KovraServicePlugin not found');
  if (!appsFlyer) report('AppsFlyer plugin not found');
  if (!host || !appsFlyer) return;
  const credentials = await host.getAppsflyerCredentials();
  if (!credentials?.devKey) return report('AppsFlyer credentials are undefined');

  appsFlyer.setOneLinkCustomDomain({ domains: [hostSettings.goLinkHost] }).catch(() => {});
  try {
    await appsFlyer.initSDK({
      appID: credentials.appId,
      devKey: credentials.devKey,
      isDebug: false,
      registerOnDeepLink: true,
      registerConversionListener: true,
    });
  } catch (error) {
    if (!getErrorMessage(error).includes('minTimeBetweenSessions')) report('AppsFlyer init failed', error);
  }
}

/** Runs the function once the service has started; not at all without the service. */
export async function withAppsFlyer(run: (plugin: AppsFlyerPlugin) => unknown): Promise<void> {
  await appsFlyerPromise;
  if (appsFlyer) await run(appsFlyer);
}

/** Tells once a run that the user compares models. */
export async function logAppsFlyerProductChange(): Promise<void> {
  if (isProductChangeLogged) return;
  isProductChangeLogged = true;
  logPage('appsflyer', 'change_product');
  try {
    await withAppsFlyer((plugin) => plugin.logEvent({ eventName: 'change_product' }));
  } catch (error) {
    report('logEvent change_product failed', error);
  }
}

export function init(): void {
  // In a browser there is nothing to find, and nothing wrong with that.
  if (!('Capacitor' in globalThis)) return;
  appsFlyer = getNativePlugin<AppsFlyerPlugin>('AppsFlyerPlugin');
  appsFlyerPromise = startAttribution();
  appsFlyerPromise.catch((error: unknown) => report('The host gives no credentials', error));
}

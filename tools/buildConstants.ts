/*
 * Gathers the values that the build writes into the core: the settings, the version, the folder of
 * the built units, and the commit and time of the build. They are worked out once, when the module
 * is first imported, so the folder and time stay the same for the whole process. The folder's name
 * joins the version with the id from `findBuildId`, so it changes when either does.
 */
import { execFileSync } from 'node:child_process';
import {
  articleSettings,
  cityClimatePage,
  consoleSettings,
  deviceStoreIds,
  hostSettings,
  liveAlertsTestTaps,
  mapCredit,
  outdoorMaps,
  outsidePages,
  patchKey,
  serverSettings,
  shareSettings,
  signInSettings,
  stationNetworkPage,
  storePages,
  stormPages,
  version,
  webcamSites,
} from '../settings.ts';
import { findBuildId } from './findBuildId.ts';

/** Folder of the built units, relative to the page. */
export const assetsFolder = `v/${version}.mob.${findBuildId()}`;

/**
 * Falls back to `unknown` when git is absent or the folder is no repository, so that neither stops
 * the build.
 */
function readRevision(): string {
  try {
    // Piping keeps git's own error message off the terminal.
    return execFileSync('git', ['rev-parse', '--short', 'HEAD'], { encoding: 'utf8', stdio: 'pipe' }).trim();
  } catch {
    return 'unknown';
  }
}

/** Told at the end of the menu. */
const buildInformation = { revision: readRevision(), time: new Date().toISOString() };

/** What the build writes into the core in place of these names. */
export const buildConstants = {
  __KOVRA_SERVERS__: serverSettings,
  __KOVRA_STORE_PAGES__: storePages,
  __KOVRA_CITY_CLIMATE_PAGE__: cityClimatePage,
  __KOVRA_WEBCAM_SITES__: webcamSites,
  __KOVRA_STORM_PAGES__: stormPages,
  __KOVRA_STATION_NETWORK_PAGE__: stationNetworkPage,
  __KOVRA_LIVE_ALERTS_TEST_TAPS__: liveAlertsTestTaps,
  __KOVRA_ARTICLES__: articleSettings,
  __KOVRA_SHARE__: shareSettings,
  __KOVRA_OUTDOOR_MAPS__: outdoorMaps,
  __KOVRA_OUTSIDE_PAGES__: outsidePages,
  __KOVRA_DEVICE_STORE_IDS__: deviceStoreIds,
  __KOVRA_CONSOLE__: consoleSettings,
  __KOVRA_HOST__: hostSettings,
  __KOVRA_SIGN_IN__: signInSettings,
  __KOVRA_MAP_CREDIT__: mapCredit,
  __KOVRA_VERSION__: version,
  __KOVRA_ASSETS__: assetsFolder,
  __KOVRA_BUILD__: buildInformation,
  __KOVRA_PATCH_KEY__: patchKey,
};

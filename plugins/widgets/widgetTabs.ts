/*
 * Describes the guide to the widgets as plain data: for each platform a list of tabs, each with
 * its videos and the same three sections of families, settings and numbered steps. Small builders
 * fill in what differs, mostly file names, key prefixes and step counts. The one piece of
 * behaviour is the Android button that asks the native plugin to add a widget.
 */
import { log, utils, type rootScope, type TextKey } from '@kovraCore';
import type { Block, GuideApp, GuideTab, HelpSection } from '../shared/companions/guide/index';

/**
 * Shared by the iOS and the Android tab, in spite of the keys' names.
 */
const homeScreen = { title: 'WIDGETS_IOS_HOME_TITLE', subtitle: 'WIDGETS_IOS_HOME_SUBTITLE' } as const;

/**
 * Counts from 1, as the translation keys do: countTo(3) gives 1, 2, 3.
 */
const countTo = (last: number) => Array.from({ length: last }, (_, index) => index + 1);

/**
 * `tutorial` is the middle part of the keys: 'IOS_HOME' and step 1 give
 * WIDGETS_IOS_HOME_TUTORIAL_STEP_1_TITLE. The cast keeps the compiler from noticing a key that
 * does not exist, so stepCount has to agree with the texts there are.
 */
function listSections(
  families: Block[],
  settings: Block[],
  tutorial: string,
  stepCount: number,
): HelpSection[] {
  const steps = countTo(stepCount).map((step) => ({
    title: `WIDGETS_${tutorial}_TUTORIAL_STEP_${step}_TITLE` as TextKey,
    text: `WIDGETS_${tutorial}_TUTORIAL_STEP_${step}_DESCRIPTION` as TextKey,
  }));
  return [
    { title: 'WIDGETS_FAMILIES_TITLE', blocks: families },
    { title: 'WIDGETS_SETTINGS_TITLE', blocks: settings },
    { title: 'WIDGETS_STEPBYSTEP_TITLE', blocks: [{ steps }] },
  ];
}

/**
 * Both platforms show the same headings and texts; only the two videos differ.
 */
const listHomeFamilies = (forecastVideo: string, radarVideo: string): Block[] => [
  { heading: 'WIDGETS_IOS_HOME_FORECAST_TITLE' },
  { video: forecastVideo },
  { text: 'WIDGETS_IOS_HOME_FORECAST_DESCRIPTION' },
  { heading: 'WIDGETS_IOS_HOME_RADAR_TITLE' },
  { video: radarVideo },
  { text: 'WIDGETS_IOS_HOME_RADAR_DESCRIPTION' },
];

const pinWidget: GuideApp['action'] = {
  label: 'WIDGETS_AN_HOME_BTN_ADD',
  // Without the plugin or its method the optional chain ends early, catch included, and nothing
  // happens beyond the log entry. A rejection is swallowed too, as the written steps remain.
  run() {
    log.logPage('widgetPromo', 'androidAddWidget');
    // The launcher asks and answers; the steps below tell the way by hand.
    utils
      .getNativePlugin('KovraServicesPlugin')
      ?.addWidget?.({ widget_type: 'days' })
      .catch(() => {});
  },
};

const iosHome: GuideTab = {
  label: 'WIDGETS_IOS_SWITCH_HOME_BTN',
  visit: ['widgetPromo', 'iOSHomeScreen'],
  apps: [{ ...homeScreen, video: 'native/IOS_W_HOMESCREN.mp4' }],
  sections: listSections(
    listHomeFamilies('native/AN_7_V3.mp4', 'native/AN_8_V2.mp4'),
    [
      { images: ['native/Forecast_settings.png', 'native/Radar_settings.png'], isNarrow: true },
      { text: 'WIDGETS_IOS_HOME_SETTINGS_DESCRIPTION' },
    ],
    'IOS_HOME',
    8,
  ),
};

const iosLock: GuideTab = {
  label: 'WIDGETS_IOS_SWITCH_LOCKSCREEN_BTN',
  visit: ['widgetPromo', 'iOSLockScreen'],
  apps: [
    {
      title: 'WIDGETS_IOS_LOCK_TITLE',
      subtitle: 'WIDGETS_IOS_LOCK_SUBTITLE',
      video: 'native/IOS_W_LOCKSCREEN.mp4',
    },
  ],
  sections: listSections(
    [
      { heading: 'WIDGETS_IOS_LOCK_FORECAST_TITLE' },
      { images: ['native/lockScreenWidgetFamiliesNoBG.png'] },
      { text: 'WIDGETS_IOS_LOCK_FORECAST_DESCRIPTION' },
    ],
    [
      { images: ['a/edit-lockscreen.png'] },
      {
        steps: countTo(3).map((step) => ({
          text: `WIDGETS_IOS_LOCK_SETTINGS_STEP_${step}_DESCRIPTION` as TextKey,
        })),
      },
    ],
    'IOS_LOCK',
    6,
  ),
};

/**
 * Has no label, unlike the two iOS tabs: it is the only tab of its platform.
 */
const androidHome: GuideTab = {
  visit: ['widgetPromo', 'androidHomeScreen'],
  apps: [{ ...homeScreen, video: 'native/AN_W_HOMESCREEN.mp4', action: pinWidget }],
  sections: listSections(
    listHomeFamilies('native/AN_W_FORECAST.mp4', 'native/AN_W_RADAR.mp4'),
    [
      { images: ['native/AN_Settings.png'], isNarrow: true },
      { text: 'WIDGETS_AN_HOME_SETTINGS_DESCRIPTION' },
    ],
    'AN_HOME',
    5,
  ),
};

/**
 * The Record type demands an entry for each platform, so one without widgets needs an empty list.
 */
export const widgetTabs: Record<typeof rootScope.platform, GuideTab[]> = {
  ios: [iosHome, iosLock],
  android: [androidHome],
  desktop: [],
};

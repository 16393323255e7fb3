/*
 * Puts together the tabs that explain the watch apps, once, when the module loads. Each call of
 * createDeviceTab gets a label, a pair that identifies the visit, the apps and the sections below
 * them. A section written here has a title and a list of blocks, which are either text objects or
 * what the image and video helpers return. There is no logic of its own, so new content means new
 * entries in these literals.
 */
import {
  createDeviceTab,
  dataFieldSettings,
  describeApp,
  image,
  video,
} from '../shared/companions/device-apps/index';

/**
 * The visit pairs share their first part and differ in the second, which tells the tabs apart. The
 * data field tab ends with dataFieldSettings, a section that comes ready from the shared module: a
 * change to it belongs there and reaches its other users too.
 */
export const watchTabs = [
  createDeviceTab({
    label: 'GARMIN_SWITCH_WIDGET_BTN',
    visit: ['garmin', 'widget'],
    apps: [
      describeApp('widget', 'WIDGET', 'widget-anim-2'),
      describeApp('liteWidget', 'LITE', 'widget-lite-anim'),
    ],
    sections: [
      {
        title: 'GARMIN_WIDGET_SETTINGS_TITLE',
        blocks: [
          { text: 'GARMIN_WIDGET_SETTINGS_01' },
          image('widget-settings-mobile-2', 'GARMIN_WIDGET_SETTINGS_02'),
        ],
      },
    ],
  }),
  createDeviceTab({
    label: 'GARMIN_SWITCH_WATCHFACE_BTN',
    visit: ['garmin', 'watchface'],
    apps: [describeApp('watchFace', 'WATCHFACE', 'watchface-anim-2')],
    sections: [
      {
        title: 'GARMIN_WATCHFACE_SETTINGS_TITLE',
        blocks: [
          { text: 'GARMIN_WATCHFACE_SETTINGS_01' },
          image('watchface-settings-types', 'GARMIN_WATCHFACE_SETTINGS_02'),
          image('watchface-settings-watch', 'GARMIN_WATCHFACE_SETTINGS_03'),
          image('watchface-settings-mobile-2', 'GARMIN_WATCHFACE_SETTINGS_04'),
        ],
      },
    ],
  }),
  createDeviceTab({
    label: 'GARMIN_SWITCH_DATAFIELD_BTN',
    visit: ['garmin', 'datafield'],
    apps: [describeApp('dataField', 'DATAFIELD', 'garmin-data-field-runner-v2')],
    sections: [
      {
        title: 'GARMIN_DATAFIELD_INITIAL_TITLE',
        blocks: [{ text: 'GARMIN_DATAFIELD_INITIAL' }, video('data-field-watch-how-to-initial-v2')],
      },
      {
        title: 'GARMIN_DATAFIELD_HOW_TO_TITLE',
        blocks: [{ text: 'GARMIN_DATAFIELD_HOW_TO' }, video('data-field-watch-how-to-setting-v2')],
      },
      { title: 'GARMIN_DATAFIELD_OPTION_4_TITLE', blocks: [video('data-field-watch-how-to-4-fields-v2')] },
      {
        title: 'GARMIN_DATAFIELD_OPTION_FULL_SCREEN_TITLE',
        blocks: [video('data-field-watch-how-to-1-field-v2')],
      },
      dataFieldSettings,
    ],
  }),
  createDeviceTab({
    label: 'GARMIN_SWITCH_METAR_BTN',
    visit: ['garmin', 'metar'],
    apps: [describeApp('metar', 'METAR', 'metar-anim')],
    sections: [
      {
        title: 'GARMIN_METAR_SETTINGS_TITLE',
        blocks: [{ text: 'GARMIN_METAR_SETTINGS_01' }, image('metar-settings-mobile-01')],
      },
    ],
  }),
];

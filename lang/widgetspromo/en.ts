/**
 * Maps text keys to the English wording for a guide to the app's home screen and lock screen
 * widgets. The prefix of a key tells where its text belongs: IOS_HOME, IOS_LOCK or AN_HOME, with
 * the general texts first. Tutorial steps count from 1 and pair a TITLE with a DESCRIPTION: eight
 * for the iOS home screen, six for its lock screen, six for Android. The steps of the lock screen
 * settings have a description alone. A sentence can run over such a pair, as "Unlock your iPhone"
 * goes on with "and go to the home screen", so change both together. The values are plain strings
 * without placeholders.
 */
export default {
  WIDGETS_PLUGIN_TITLE: 'Kovra widgets',
  WIDGETS_PHONES_ONLY: 'Widgets come with the Kovra app for iPhone and Android.',
  WIDGETS_FAMILIES_TITLE: 'Widget families',
  WIDGETS_SETTINGS_TITLE: 'Widget settings',
  WIDGETS_STEPBYSTEP_TITLE: 'Step by step guide',
  WIDGETS_IOS_SWITCH_HOME_BTN: 'Home screen',
  WIDGETS_IOS_SWITCH_LOCKSCREEN_BTN: 'Lock screen',
  WIDGETS_IOS_HOME_TITLE: 'Home screen widgets',
  WIDGETS_IOS_HOME_SUBTITLE:
    'Put a weather forecast widget on your home screen and be prepared for whatever weather comes!',
  WIDGETS_IOS_HOME_FORECAST_TITLE: 'Forecast widgets',
  WIDGETS_IOS_HOME_FORECAST_DESCRIPTION: 'A forecast for several days, weather radar and satellite view.',
  WIDGETS_IOS_HOME_RADAR_TITLE: 'Radar and Satellite widgets',
  WIDGETS_IOS_HOME_RADAR_DESCRIPTION:
    'From a local storm to a major hurricane, these widgets give you a wider live view of the weather near you.',
  WIDGETS_IOS_HOME_SETTINGS_DESCRIPTION:
    'Set the location, the forecast model, the level of detail, and a light, dark or automatic look.',
  WIDGETS_IOS_HOME_TUTORIAL_STEP_1_TITLE: 'Unlock your iPhone',
  WIDGETS_IOS_HOME_TUTORIAL_STEP_1_DESCRIPTION:
    'and go to the home screen where you want to have the widget.',
  WIDGETS_IOS_HOME_TUTORIAL_STEP_2_TITLE: 'Enter jiggle mode',
  WIDGETS_IOS_HOME_TUTORIAL_STEP_2_DESCRIPTION:
    'Long press an empty area or any app until the icons shake. Then look for the plus (+) icon in a top corner.',
  WIDGETS_IOS_HOME_TUTORIAL_STEP_3_TITLE: 'Tap the plus (+) icon',
  WIDGETS_IOS_HOME_TUTORIAL_STEP_3_DESCRIPTION:
    'It opens the widget gallery, where you can browse or search.',
  WIDGETS_IOS_HOME_TUTORIAL_STEP_4_TITLE: 'Select the widget',
  WIDGETS_IOS_HOME_TUTORIAL_STEP_4_DESCRIPTION:
    'Scroll the gallery or use the search at its top, then tap the widget.',
  WIDGETS_IOS_HOME_TUTORIAL_STEP_5_TITLE: 'Choose the widget size',
  WIDGETS_IOS_HOME_TUTORIAL_STEP_5_DESCRIPTION: 'Swipe through the sizes, then tap "Add Widget".',
  WIDGETS_IOS_HOME_TUTORIAL_STEP_6_TITLE: 'Place the widget',
  WIDGETS_IOS_HOME_TUTORIAL_STEP_6_DESCRIPTION: 'Drag it to its place on the home screen.',
  WIDGETS_IOS_HOME_TUTORIAL_STEP_7_TITLE: 'Exit jiggle mode',
  WIDGETS_IOS_HOME_TUTORIAL_STEP_7_DESCRIPTION:
    'Tap "Done" in the top right corner, or press the home button if your iPhone has one.',
  WIDGETS_IOS_HOME_TUTORIAL_STEP_8_TITLE: 'Customize the widget',
  WIDGETS_IOS_HOME_TUTORIAL_STEP_8_DESCRIPTION: 'Tap the widget on the home screen to open more settings.',
  WIDGETS_IOS_LOCK_TITLE: 'Lock screen widgets',
  WIDGETS_IOS_LOCK_SUBTITLE:
    'Put the Kovra widget on your lock screen and leave home prepared for any weather!',
  WIDGETS_IOS_LOCK_FORECAST_TITLE: 'Forecast widgets',
  WIDGETS_IOS_LOCK_FORECAST_DESCRIPTION:
    'A widget with a 4-day forecast, daily high and low temperatures and weather icons, and a compact widget with the hourly forecast of temperature and wind.',
  WIDGETS_IOS_LOCK_SETTINGS_STEP_1_DESCRIPTION:
    'You can edit lock screen widgets: tap the widget while the "customize" mode is on.',
  WIDGETS_IOS_LOCK_SETTINGS_STEP_2_DESCRIPTION:
    'Choose the current or a custom location, the forecast model, the number of days (up to 5) and the background.',
  WIDGETS_IOS_LOCK_SETTINGS_STEP_3_DESCRIPTION:
    'Every widget can have its own background, so that it is easy to read and matches your wallpaper.',
  WIDGETS_IOS_LOCK_TUTORIAL_STEP_1_TITLE: 'Enter the customization mode of the lock screen',
  WIDGETS_IOS_LOCK_TUTORIAL_STEP_1_DESCRIPTION: 'Long press the lock screen until the options appear.',
  WIDGETS_IOS_LOCK_TUTORIAL_STEP_2_TITLE: 'Tap "Customize"',
  WIDGETS_IOS_LOCK_TUTORIAL_STEP_2_DESCRIPTION:
    'Choose the "Customize" option at the bottom of the lock screen.',
  WIDGETS_IOS_LOCK_TUTORIAL_STEP_3_TITLE: 'Tap the widget area',
  WIDGETS_IOS_LOCK_TUTORIAL_STEP_3_DESCRIPTION: 'In the lock screen editor, it is the area below the clock.',
  WIDGETS_IOS_LOCK_TUTORIAL_STEP_4_TITLE: 'Select the widget',
  WIDGETS_IOS_LOCK_TUTORIAL_STEP_4_DESCRIPTION:
    'Scroll through the Kovra widgets or search for them, then tap the widget.',
  WIDGETS_IOS_LOCK_TUTORIAL_STEP_5_TITLE: 'Save the changes',
  WIDGETS_IOS_LOCK_TUTORIAL_STEP_5_DESCRIPTION: 'Tap "Done" in the top right corner.',
  WIDGETS_IOS_LOCK_TUTORIAL_STEP_6_TITLE: 'Lock your iPhone',
  WIDGETS_IOS_LOCK_TUTORIAL_STEP_6_DESCRIPTION: 'Then look at the lock screen to see your new widget.',
  WIDGETS_AN_HOME_BTN_ADD: 'Add Kovra widget',
  WIDGETS_AN_HOME_SETTINGS_DESCRIPTION:
    'Set the location, choose what the widget shows, such as weather data, and change its look with the font size and the transparency of the background.',
  WIDGETS_AN_HOME_TUTORIAL_STEP_1_TITLE: 'Enter the widget selection mode',
  WIDGETS_AN_HOME_TUTORIAL_STEP_1_DESCRIPTION:
    'Press and hold an empty area of the home screen until the options appear.',
  WIDGETS_AN_HOME_TUTORIAL_STEP_2_TITLE: 'Tap "Widgets"',
  WIDGETS_AN_HOME_TUTORIAL_STEP_2_DESCRIPTION: 'The "Widgets" button opens the widget gallery.',
  WIDGETS_AN_HOME_TUTORIAL_STEP_3_TITLE: 'Select the widget',
  WIDGETS_AN_HOME_TUTORIAL_STEP_3_DESCRIPTION: 'It opens the widget gallery, where you can browse or search.',
  WIDGETS_AN_HOME_TUTORIAL_STEP_4_TITLE: 'Select the widget',
  WIDGETS_AN_HOME_TUTORIAL_STEP_4_DESCRIPTION: 'Scroll the list or search, then tap the widget.',
  WIDGETS_AN_HOME_TUTORIAL_STEP_5_TITLE: 'Place the widget',
  WIDGETS_AN_HOME_TUTORIAL_STEP_5_DESCRIPTION:
    'Drag the widget to its place and release it. You can move it later by pressing and dragging.',
  WIDGETS_AN_HOME_TUTORIAL_STEP_6_TITLE: 'Customize the widget (optional)',
  WIDGETS_AN_HOME_TUTORIAL_STEP_6_DESCRIPTION: 'Tap the placed widget to open more settings.',
};

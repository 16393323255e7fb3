/**
 * Holds the English hurricane texts and, through its keys, defines which entries the German table
 * must have. Adding or renaming a key here therefore breaks type checking there until it follows.
 * Strings with anchor tags need to be rendered as HTML, and {{link}} occurs twice in the model
 * credit, as target and as visible text, so both must be filled.
 */
export default {
  YESTERDAY: 'Yesterday',
  HURR_PREDICTED_RADIUS: 'Prediction radius',
  HURR_TROPICAL_DEPRESSION: 'Tropical depression',
  HURR_TROPICAL_STORM: 'Tropical storm',
  HURR_CYCLONE: 'Cyclone',
  HURR_HURRICANE: 'Hurricane',
  HURR_TYPHOON: 'Typhoon',
  HURR_CYCLONE_CAT: 'Cyclone category',
  HURR_HURRICANE_CAT: 'Hurricane category',
  HURR_TYPHOON_CAT: 'Typhoon category',
  HURR_NO_STORMS: 'There is no tropical storm known to us raging right now and none is predicted.',
  HURR_FETCH_ERROR:
    'Unable to retrieve data from our server. We apologize for the inconvenience. Please try again later.',
  HURR_NO_FORECAST: 'No forecast available',
  HURR_LAST_UPDATE: 'Last update',
  HURR_NEAREST: 'nearest to your location',
  HURR_UNNAMED: 'Unnamed storm',
  HURR_SSHWS_CAT_TOOLTIP: 'SSHWS category {{category}}',
  HURR_MODEL_CREDIT:
    '© 2024-6 Google LLC, whose machine-learning models made this experimental data. It is available under these licence terms: <a href="{{link}}">{{link}}</a>. It serves experimental modelling only and is neither validated nor approved for real-world use.',
  HURR_SSHWS_INFO:
    'Intensity categorized using <a href="{{link}}" target="_blank">Saffir-Simpson Hurricane Wind Scale (SSHWS)</a>',
};

import type { PluginName } from '../foundation/events/pluginNames';

/** What a phone shows at every start beside the map. Their code travels together. */
export const startScreens: readonly PluginName[] = [
  'mobile-ui',
  'search-input',
  'mobile-calendar',
  'startup-weather',
];

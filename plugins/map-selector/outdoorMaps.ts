declare const __KOVRA_OUTDOOR_MAPS__: Record<'name' | 'page' | 'ios' | 'android', string>;

/** Who makes the outdoor and winter maps, with the pages of their own app. */
export const outdoorMaps = __KOVRA_OUTDOOR_MAPS__;

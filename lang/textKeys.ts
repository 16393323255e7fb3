/** The English tables are the source of all texts: group name to the table's own type. */
export interface TextGroups {
  /**
   * These import types exist for the compiler alone and load no table at run time. Each property
   * takes the type of the default export in the English table of its folder, so a key added to
   * that table becomes valid without an edit here. A new group does need its own line, or its name
   * is missing from TextGroup and its keys from TextKey.
   */
  accumulations: typeof import('./accumulations/en').default;
  airport: typeof import('./airport/en').default;
  alerts: typeof import('./alerts/en').default;
  appreview: typeof import('./appreview/en').default;
  articles: typeof import('./articles/en').default;
  colors: typeof import('./colors/en').default;
  consent: typeof import('./consent/en').default;
  dashboards: typeof import('./dashboards/en').default;
  detail: typeof import('./detail/en').default;
  distance: typeof import('./distance/en').default;
  favs: typeof import('./favs/en').default;
  garmin: typeof import('./garmin/en').default;
  hurricanes: typeof import('./hurricanes/en').default;
  info: typeof import('./info/en').default;
  langs: typeof import('./langs/en').default;
  lib: typeof import('./lib/en').default;
  livealerts: typeof import('./livealerts/en').default;
  menu: typeof import('./menu/en').default;
  menudesc: typeof import('./menudesc/en').default;
  notifications: typeof import('./notifications/en').default;
  onboarding: typeof import('./onboarding/en').default;
  picker: typeof import('./picker/en').default;
  products: typeof import('./products/en').default;
  radsat: typeof import('./radsat/en').default;
  register: typeof import('./register/en').default;
  reportissue: typeof import('./reportissue/en').default;
  search: typeof import('./search/en').default;
  settings: typeof import('./settings/en').default;
  sounding: typeof import('./sounding/en').default;
  startuppromos: typeof import('./startuppromos/en').default;
  /**
   * Brings in the AIRQ_ keys as well as the STATION_ ones, because both live in the same English
   * table. Code that uses either kind depends on this group.
   */
  station: typeof import('./station/en').default;
  sunmoon: typeof import('./sunmoon/en').default;
  /**
   * Adds the three WATCHFACES_ keys. Since key types come from the English table, a key that
   * exists in a translation alone would not become a TextKey.
   */
  watchface: typeof import('./watchface/en').default;
  webcams: typeof import('./webcams/en').default;
  widgetspromo: typeof import('./widgetspromo/en').default;
}

/**
 * The condition is true for any table; its purpose is to make the type distribute over a union. A
 * plain keyof on a union yields just the keys that all members share. For the watchface and
 * startuppromos tables that would be never, while KeyOf gives the three WATCHFACES_ keys plus
 * STARTUP_OBSOLETE_APP. Simplifying it to keyof Table would strip the group keys from TextKey.
 */
type KeyOf<Table> = Table extends Table ? keyof Table : never;

/** A group of texts that loads with the screens that name it. */
export type TextGroup = keyof TextGroups;

/** Key of any text of the app. */
export type TextKey = keyof typeof import('./en').default | KeyOf<TextGroups[TextGroup]>;

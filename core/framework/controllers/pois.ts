/*
 * Lists the checkboxes that belong under each layer of points of interest, and opens the plugin
 * `poi-libs` once a layer is chosen. The first `redrawFinished` starts this: one attempt follows
 * at once, and others whenever `pois` or `poisTemporary` changes, until the plugin is loaded and
 * the listeners are taken off.
 */
import { broadcast } from '../../foundation/events/broadcast';
import { offerNewStart } from '../../foundation/page/offerNewStart';
import { isMobileOrTablet, type PoiIdent } from '../../foundation/page/rootScope';
import { store } from '../../foundation/settings/store';
import type { StoreValues } from '../../foundation/settings/StoreValues';
import type { TextKey } from '../../foundation/texts/trans';
import { isLoggedIn } from '../../foundation/user/user';
import { openUnasked } from '../openUnasked';
import { plugins } from '../plugins';

/**
 * Keeps the store's keys whose values are boolean: the others map to never, which vanishes from
 * the union, so a checkbox can not be bound to `pois`.
 */
type SwitchKey = {
  [Key in keyof StoreValues]: StoreValues[Key] extends boolean ? Key : never;
}[keyof StoreValues];

/** A checkbox under a layer in the menus of points of interest. */
export interface PoiCheckbox {
  bindStore: SwitchKey;
  checkboxText?: string;
  checkboxTranslation?: TextKey;
  dataTestId: string;
}

const stations: PoiCheckbox[] = [
  {
    bindStore: 'displayAdStations',
    checkboxText: isMobileOrTablet ? 'Airport' : 'Airp.',
    dataTestId: 'poi-airp-toggle',
  },
  { bindStore: 'displayWMOStations', checkboxText: 'WMO', dataTestId: 'poi-wmo-toggle' },
  { bindStore: 'displayMadisPWStations', checkboxText: 'PWS', dataTestId: 'poi-pws-toggle' },
  { bindStore: 'displayShipStations', checkboxText: 'ShipBuoy', dataTestId: 'poi-shipbouy-toggle' },
];

/**
 * The record needs an entry for every `PoiIdent`; a layer without checkboxes has an empty list.
 */
export const poisCheckboxes: Record<PoiIdent, PoiCheckbox[]> = {
  favs: [],
  cities: [],
  stations: [],
  wind: stations,
  temp: stations,
  precip: [],
  metars: [
    { bindStore: 'displayAirspaces', checkboxTranslation: 'MAP_AIRSPACES', dataTestId: 'poi-vfr-toggle' },
    {
      bindStore: 'displayHeliports',
      checkboxTranslation: 'METAR_HELIPORTS',
      dataTestId: 'poi-heliports-toggle',
    },
  ],
  cams: [
    {
      bindStore: 'camsPreviews',
      checkboxTranslation: 'CAMS_PREVIEWS',
      dataTestId: 'poi-webcams-preview-toggle',
    },
  ],
  pgspots: [],
  kitespots: [],
  surfspots: [],
  tide: [],
  firespots: [],
  airq: [],
  radiosonde: [],
  empty: [],
};

const isAnyLayerChosen = () => store.get('pois') !== 'empty' || store.get('poisTemporary') !== 'empty';

export async function displayPoiOnMap(): Promise<boolean> {
  return isAnyLayerChosen();
}

/** The plugin that draws the points is loaded once there is something for it to draw. */
function openLayersWhenChosen(): void {
  // Comes before the listeners and the first `open`, so the favourites of somebody signed out do
  // not load the plugin.
  if (!isLoggedIn() && store.get('pois') === 'favs') store.set('pois', 'empty');
  let isOpening = false;
  const open = async () => {
    if (isOpening || !isAnyLayerChosen()) return;
    isOpening = true;
    await openUnasked('poi-libs');
    isOpening = false;
    // `listeners` is assigned further down, but this runs after an await, when it is set. If
    // loading failed they stay, and the next choice tries again.
    if (plugins['poi-libs'].isLoaded) listeners.forEach((id) => store.off(id));
    else void offerNewStart();
  };
  const listeners = (['pois', 'poisTemporary'] as const).map((key) => store.on(key, () => void open()));
  void open();
}

export function init(): void {
  broadcast.once('redrawFinished', openLayersWhenChosen);
}

import type { IsolineData } from './isolines';
import type { PluginName } from './pluginNames';
import type { StormRecord } from './storms';
import type { IsolinesType, LevelIdent, OverlayIdent, PoiIdent, ProductIdent } from '../page/rootScope';
import type { LatLon, LocationRecord, StoreKey } from '../settings/StoreValues';

/** What the map shows of the weather, as the bus tells it. */
export interface RenderParams {
  acRange: number;
  levelsRange: string;
  isolinesType: IsolinesType;
  isolinesOn: boolean;
  level: LevelIdent;
  overlay: OverlayIdent;
  product: ProductIdent;
}

/** The change behind `paramsChanged`: a settings key, or `path` for another forecast hour. */
export type ParamsTrigger = StoreKey | 'path';

type ParamsChanged = [params: RenderParams, trigger?: ParamsTrigger];

/** The events of the bus with their arguments. */
export interface BusEvents {
  /** Asks to open a plugin; what the parameters hold is the plugin's matter. */
  rqstOpen: [plugin: PluginName, params?: unknown];
  rqstClose: [plugin: PluginName];
  /** Without a state the sheet changes to the other one; `emit` false keeps the bus from hearing of it. */
  rqstHalfOpen: [plugin: PluginName, isHalfOpen?: boolean, emit?: boolean];
  rqstToggle: [plugin: PluginName, ...rest: unknown[]];
  pluginOpened: [plugin: PluginName];
  pluginClosed: [plugin: PluginName];
  pluginHalfOpened: [plugin: PluginName, isHalfOpen: boolean];
  /** Something has closed, and nothing lies over the map. */
  mapFreed: [];

  paramsChanged: ParamsChanged;
  'tessera-paramsChanged': ParamsChanged;
  'globe-paramsChanged': ParamsChanged;
  /** Comes when the renderers are set up and again when every weather tile has arrived. */
  redrawFinished: [params: RenderParams];
  redrawLayers: [];
  tileLayerParamsChanged: [fullParams: unknown];
  /** Without arguments it only asks to write all values anew. */
  metricChanged: [metric?: string, unit?: string];

  /** The radar's data come from others, as the product tells by now. */
  radarProviderChanged: [];

  dependenciesResolved: [];
  onResume: [];
  reloadMobileApp: [];
  back2home: [isUnasked?: boolean];
  newLocation: [location: LocationRecord];

  favChanged: [];
  reloadFavs: [];
  alertChanged: [];
  externalPluginChanged: [];
  refreshDashboards: [];
  promptSavePassword: [];
  showSocialError: [message: string];
  revealLiveAlertsWarning: [];
  stationRendered: [];

  glContextLost: [];
  glContextRestored: [];
  glLoseContext: [];
  glRestoreContext: [];

  zoomIn: [];
  zoomOut: [];
  'tessera-zoomIn': [];
  'tessera-zoomOut': [];
  'globe-zoomIn': [];
  'globe-zoomOut': [];
  globeOpened: [];
  globeFailed: [];
  globeClose: [];
  /** Shows the place so many pixels to the right of the middle and below it. */
  'globe-center': [view: LatLon & { right: number; down: number; zoom?: number }];
  /** Turns until the place is at least so many pixels above the lower edge. */
  'globe-reveal': [place: LatLon, margin: number];
  'globe-detail': [location: LatLon & { source: string }];
  'globe-poi': [poi: LatLon & { id?: string; type: PoiIdent | 'hurricanes' | 'area' }];
  /** Null takes the lines away. */
  'globe-isolines': [isolines: IsolineData | null];
  /** Every storm of the tracker by its id, always followed by the selection; null when the tracker closes. */
  hurricanesData: [storms: Record<string, StormRecord> | null];
  /** With a model of null the storm keeps the one it has. */
  hurricanesSelection: [stormId: string | null, modelId: string | null];
  [globePoi: `globe-poi-${string}`]: [none: undefined, poi: unknown];
}

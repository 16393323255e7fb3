// Plugins from outside may ask for any name here and for all that its module exports, also where nothing in the project does.
// `docs/writing-a-plugin.md` tells them which of these stay as they are.

import './foundation/page/fallbacks';
export { accountNow } from './foundation/network/accountClock';
export * as alerts from './foundation/alerts/alerts';
export { askPatiently } from './foundation/network/askPatiently';
export * as appsFlyer from './foundation/host/appsFlyer';
export * as authParams from './foundation/network/authParams';
export { broadcast } from './foundation/events/broadcast';
export * as closables from './foundation/page/closables';
export * as cloudSync from './foundation/settings/cloudSync';
export * as connection from './foundation/network/connection';
export { createPauses } from './foundation/network/createPauses';
export * as css from './foundation/page/css';
export { dataSpecifications } from './foundation/settings/dataSpecifications';
export * as detectDevice from './foundation/host/detectDevice';
export * as device from './foundation/host/device';
export * as deviceLogging from './foundation/reports/deviceLogging';
export * as errorLogger from './foundation/reports/errorLogger';
export * as errors from './foundation/network/errors';
export { Evented } from './foundation/events/Evented';
export * as fetch from './foundation/network/fetch';
export * as format from './foundation/texts/format';
export * as ga from './foundation/reports/ga';
export * as geolocation from './foundation/host/geolocation';
export { hostSettings } from './foundation/host/hostSettings';
export * as http from './foundation/network/http';
export { createOnce } from './foundation/collections/createOnce';
export { isFinalStatus } from './foundation/network/statuses';
export { isGradient } from './foundation/collections/records/customColor';
export { IDB } from './foundation/collections/IDB';
export * as idbInstances from './foundation/collections/idbInstances';
export { isWebGLSupported, showWebGLContextFailure } from './foundation/page/isWebGLSupported';
export * as liveAlerts from './foundation/alerts/liveAlerts';
export * as log from './foundation/reports/log';
export { lruCache } from './foundation/network/lruCache';
export * as mobileUtils from './foundation/host/mobileUtils';
export * as nativeStorage from './foundation/host/nativeStorage';
export { onReturn } from './foundation/events/onReturn';
export * as notifications from './foundation/alerts/notifications';
export * as placeNames from './foundation/user/placeNames';
export * as pushNotifications from './foundation/alerts/pushNotifications';
export * as reverseName from './foundation/network/reverseName';
export * as rhMessage from './foundation/page/rhMessage';
export * as rootScope from './foundation/page/rootScope';
export { mapCredit, servers } from './foundation/network/servers';
export * as sessionTracking from './foundation/user/sessionTracking';
export { signInSettings } from './foundation/user/signInSettings';
export * as singleclick from './foundation/events/singleclick';
export * as showableErrorsService from './foundation/reports/showableErrorsService';
export { storage } from './foundation/settings/storage';
export { store } from './foundation/settings/store';
export * as trans from './foundation/texts/trans';
export * as user from './foundation/user/user';
export * as userAlerts from './foundation/alerts/userAlerts';
export * as userConsent from './foundation/user/userConsent';
export * as userAlertsEnums from './foundation/alerts/userAlertsEnums';
export * as userFavs from './foundation/user/userFavs';
export * as utils from './foundation/utils';
export { whenDue } from './foundation/events/whenDue';
export { whenOld } from './foundation/events/whenOld';
export { lifetimes } from './foundation/events/lifetimes';

export { Calendar } from './catalogue/Calendar';
export {
  Color,
  getGradientJsonImportable,
  PrecomputedGradient,
  valueCompareGradients,
} from './catalogue/Color';
export { colors, reloadSavedColors } from './catalogue/colors';
export { Layer } from './catalogue/Layer';
export { layers } from './catalogue/layers';
export { Metric, rtrnSelf } from './catalogue/Metric';
export * as MetricClasses from './catalogue/MetricClasses';
export { metrics } from './catalogue/metrics';
export * as models from './catalogue/models';
export { onLegendChange } from './catalogue/onLegendChange';
export { Overlay } from './catalogue/Overlay';
export * as OverlayClasses from './catalogue/OverlayClasses';
export { overlays } from './catalogue/overlays';
export { Product } from './catalogue/Product';
export { products } from './catalogue/products';
export * as renderLegend from './catalogue/renderLegend';
export * as baseMap from './render/base-map/baseMap';
export * as cityLabels from './render/labels/cityLabels';
export * as customProtocol from './render/base-map/customProtocol';
export { chooseWeather, getComingOverlay, getComingProduct } from './render/control/choice';
export { EventManager } from './render/map/EventManager';
export {
  getChosenTime,
  getForecastTime,
  getOwnHour,
  getOwnTime,
  giveTimeBack,
  outlastPause,
  showLayerTime,
} from './render/control/fitting';
export * as glUtils from './render/gl/glUtils';
export * as imageFetch from './render/data-tiles/imageFetch';
export * as interpolator from './render/data-tiles/interpolator';
export { LabelsLayer } from './render/labels/LabelsLayer';
export * as landLayer from './render/base-map/landLayer';
export * as levelUtils from './render/control/levelUtils';
export * as map from './render/map/map';
export * as mapUtils from './render/map/mapUtils';
export * as missingDangers from './render/flight-dangers/missingDangers';
export * as params from './render/control/params';
export * as renderCtrl from './render/control/renderCtrl';
export { Renderer } from './render/control/Renderer';
export { renderers } from './render/control/renderers';
export * as renderUtils from './render/control/renderUtils';
export * as semaphore from './render/data-tiles/semaphore';
export * as ShaderStorage from './render/gl/ShaderStorage';
export { StandIn } from './render/control/StandIn';
export { addStepSource } from './render/control/tilesAhead';
export { SwitchableTileCache } from './render/weather/SwitchableTileCache';
export * as throttler from './render/data-tiles/throttler';
export * as tileHelpers from './render/weather/tileHelpers';
export * as tileInterpolator from './render/data-tiles/tileInterpolator';
export { TileLayer } from './render/weather/TileLayer';
export * as tileLayerSource from './render/data-tiles/tileLayerSource';
export * as TileLayerUtils from './render/weather/TileLayerUtils';
export * as TilePreprocessor from './render/weather/TilePreprocessor';

export { BottomSlide } from './framework/windows/BottomSlide';
export { ComponentPanePlugin } from './framework/plugin-classes/ComponentPanePlugin';
export { ComponentPlugin } from './framework/plugin-classes/ComponentPlugin';
export { Drag } from './framework/windows/Drag';
export * as components from './framework/components';
export { ExternalComponentPlugin } from './framework/plugin-classes/ExternalComponentPlugin';
export * as externalPlugins from './framework/external/externalPlugins';
export * as location from './framework/address/location';
export * as mapGlobeCtrl from './framework/controllers/mapGlobeCtrl';
export * as mobile from './framework/controllers/mobile';
export * as picker from './framework/controllers/picker';
export { Plugin } from './framework/plugin-classes/Plugin';
export { plugins } from './framework/plugins';
export * as pluginsCtrl from './framework/pluginsCtrl';
export * as pois from './framework/controllers/pois';
export * as promo from './framework/start/promo';
export * as query from './framework/address/query';
export * as router from './framework/address/router';
export * as share from './framework/controllers/share';
export * as showMyPosition from './framework/controllers/showMyPosition';
export * as startup from './framework/start/startup';
export * as startupUtils from './framework/start/startupUtils';
export { Swipe } from './framework/windows/Swipe';
export { TagPlugin } from './framework/plugin-classes/TagPlugin';
export * as timeAnimation from './framework/controllers/timeAnimation';
export * as topMessage from './framework/windows/topMessage';
export * as visibility from './framework/controllers/visibility';
export { Window } from './framework/windows/Window';
export { WindowPlugin } from './framework/plugin-classes/WindowPlugin';

/** Plugins from outside may import these names; there is nothing in them on phones. */
export const keyboard = {};
export const promoControls = {};

export type * from './foundation/events/busEvents';
export type * from './foundation/settings/dataSpecifications';
export type * from './foundation/events/Evented';
export type * from './foundation/events/isolines';
export type { DataKind } from './foundation/events/lifetimes';
export type * from './foundation/events/storms';
export type * from './foundation/page/rootScope';
export type * from './foundation/settings/StoreValues';
export type { TextKey } from './foundation/texts/trans';
export type * from './catalogue/Calendar';
export type * from './catalogue/Color';
export type * from './catalogue/colors';
export type * from './catalogue/Layer';
export type * from './catalogue/layers';
export type * from './catalogue/legends';
export type * from './catalogue/Metric';
export type * from './catalogue/metrics';
export type * from './catalogue/Overlay';
export type * from './catalogue/Product';
export type * from './render/control/FullRenderingParams';
export type * from './framework/plugin-classes/ComponentPlugin';
export type * from './foundation/collections/records/installedPlugin';
export type * from './framework/start/reviewPrompt';
export type * from './framework/pluginModules';
export type * from './framework/plugin-classes/Plugin';
export type * from './framework/plugins';
export type * from './framework/windows/Window';

export * as authParams from './foundation/authParams';
export { broadcast } from './foundation/broadcast';
export * as connection from './foundation/connection';
export * as css from './foundation/css';
export { dataSpecifications } from './foundation/dataSpecifications';
export * as detectDevice from './foundation/detectDevice';
export * as device from './foundation/device';
export * as errors from './foundation/errors';
export { Evented } from './foundation/Evented';
export * as format from './foundation/format';
export * as http from './foundation/http';
export { IDB } from './foundation/IDB';
export * as idbInstances from './foundation/idbInstances';
export { lruCache } from './foundation/lruCache';
export * as reverseName from './foundation/reverseName';
export * as rhMessage from './foundation/rhMessage';
export * as rootScope from './foundation/rootScope';
export { servers } from './foundation/servers';
export * as sessionTracking from './foundation/sessionTracking';
export * as singleclick from './foundation/singleclick';
export { storage } from './foundation/storage';
export { store } from './foundation/store';
export * as trans from './foundation/trans';
export * as utils from './foundation/utils';

export { Calendar } from './catalogue/Calendar';
export {
  Color,
  getGradientJsonImportable,
  PrecomputedGradient,
  valueCompareGradients,
} from './catalogue/Color';
export { colors } from './catalogue/colors';
export { Layer } from './catalogue/Layer';
export { layers } from './catalogue/layers';
export { Metric, rtrnSelf } from './catalogue/Metric';
export * as MetricClasses from './catalogue/MetricClasses';
export { metrics } from './catalogue/metrics';
export * as models from './catalogue/models';
export { Overlay } from './catalogue/Overlay';
export * as OverlayClasses from './catalogue/OverlayClasses';
export { overlays } from './catalogue/overlays';
export { Product } from './catalogue/Product';
export { products } from './catalogue/products';
export * as renderLegend from './catalogue/renderLegend';
export { EventManager } from './render/EventManager';
export * as glUtils from './render/glUtils';
export * as imageFetch from './render/imageFetch';
export * as mapUtils from './render/mapUtils';
export * as semaphore from './render/semaphore';
export * as throttler from './render/throttler';

export type * from './foundation/busEvents';
export type * from './foundation/dataSpecifications';
export type * from './foundation/Evented';
export type * from './foundation/rootScope';
export type * from './foundation/StoreValues';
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

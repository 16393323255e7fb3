export { broadcast } from './foundation/broadcast';
export * as css from './foundation/css';
export { dataSpecifications } from './foundation/dataSpecifications';
export * as detectDevice from './foundation/detectDevice';
export * as errors from './foundation/errors';
export { Evented } from './foundation/Evented';
export { lruCache } from './foundation/lruCache';
export * as rootScope from './foundation/rootScope';
export { servers } from './foundation/servers';
export { storage } from './foundation/storage';
export { store } from './foundation/store';
export * as trans from './foundation/trans';
export * as utils from './foundation/utils';

export type * from './foundation/busEvents';
export type * from './foundation/dataSpecifications';
export type * from './foundation/Evented';
export type * from './foundation/rootScope';
export type * from './foundation/StoreValues';

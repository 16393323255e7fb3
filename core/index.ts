export * as errors from './foundation/errors';
export * as trans from './foundation/trans';

export * as errors from './foundation/errors';

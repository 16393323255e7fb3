export { findLocalExtremes } from './findLocalExtremes';

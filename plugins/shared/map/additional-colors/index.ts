export { additionalColors, type AdditionalColorIdent } from './additionalColors';

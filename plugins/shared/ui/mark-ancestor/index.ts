export { markAncestor } from './markAncestor';

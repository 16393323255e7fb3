import { WindowPlugin } from './WindowPlugin';

/** A plugin of plain functions: its module's `onmount`, `onopen` and `ondestroy` do the work. */
export class TagPlugin extends WindowPlugin {}

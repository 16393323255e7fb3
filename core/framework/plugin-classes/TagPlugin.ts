import type { OpenParams } from '../pluginModules';
import { WindowPlugin } from './WindowPlugin';

/** A plugin of plain functions: its module's `onmount`, `onopen` and `ondestroy` do the work. */
export class TagPlugin extends WindowPlugin {
  override getReturnParams(): OpenParams | null | undefined {
    return this.plugin?.getReturnParams?.() ?? super.getReturnParams();
  }
}

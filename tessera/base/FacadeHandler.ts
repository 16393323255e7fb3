/*
 * Switches an interaction on one map on and off. The flag lets the subclass's hooks run only on a
 * real change, so a second `enable` in a row adds nothing twice.
 */
import type { TesseraMap } from '../map/TesseraMap';

/** An interaction that can be switched on and off. */
export abstract class FacadeHandler {
  _enabled = false;
  _map: TesseraMap;

  constructor(map: TesseraMap) {
    this._map = map;
  }

  abstract addHooks(): void;
  abstract removeHooks(): void;

  enable(): this {
    if (!this._enabled) {
      this._enabled = true;
      this.addHooks();
    }
    return this;
  }

  disable(): this {
    if (this._enabled) {
      this._enabled = false;
      this.removeHooks();
    }
    return this;
  }

  enabled(): boolean {
    return this._enabled;
  }
}

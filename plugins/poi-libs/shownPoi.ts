/*
 * Keeps one type of POI active at a time and switches it when the store's choice changes. Between
 * start and stop, map and parameter changes redraw the shown type after a short delay.
 */
import { css, EventManager, log, store, utils, type PoiIdent } from '@kovraCore';
import type { PoiType } from './base/PoiType';
import * as poiTypes from './types/index';

const types: Readonly<Record<PoiIdent, PoiType>> = poiTypes;
const refreshDelayMs = 100;

let shown: PoiType = poiTypes.empty;
const events = new EventManager();

/**
 * The callback reads the shown type when it fires, so a delayed redraw goes to the type active by
 * then. Separate debounces keep a plain redraw from replacing a full one.
 */
const refreshSoon = utils.debounce(() => shown.redraw(false), refreshDelayMs);
const refreshFullySoon = utils.debounce(() => shown.redraw(true), refreshDelayMs);

function show(ident: PoiIdent): void {
  if (ident === shown.ident) return;
  // The former type is deactivated while it is still the shown one, before the next takes over.
  shown.deactivate();
  shown = types[ident];
  css.replaceClass(/^selectedpois-/, `selectedpois-${ident}`);
  shown.activate();
  const { emulateOnMouseOver } = shown;
  store.set('tiledPoiLayer', emulateOnMouseOver ? (shown as Required<PoiType>) : null);
  log.logPage('pois', ident);
}

/** What a pane shows for as long as it is open goes before the user's choice. */
function showChosen(): void {
  const temporary = store.get('poisTemporary');
  show(temporary === 'empty' ? store.get('pois') : temporary);
}

export function start(): void {
  events.addBroadcastListener('paramsChanged', refreshSoon);
  events.addStoreListener('mapCoords', refreshSoon);
  events.addBroadcastListener('metricChanged', refreshFullySoon);
  events.addStoreListener('pois', show);
  events.addStoreListener('poisTemporary', showChosen);
  showChosen();
}

export function stop(): void {
  events.removeListeners();
  // Deactivates the last type, and lets a later start activate the choice anew.
  show('empty');
}

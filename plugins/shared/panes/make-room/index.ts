import type { PluginName } from '@kovraCore';
import besidePane from './besidePane.css?inline';
import behindSheet from './behindSheet.css?inline';
import layerNames from './layerNames.css?inline';

const whileClass = (css: string, pageClass: string) => css.replaceAll('.on-plugin', `.${pageClass}`);
const whileOpen = (css: string, ident: PluginName) => whileClass(css, `on${ident}`);

/**
 * The map's controls go once a screen lies over them: their many layers would cost each of its frames.
 * On tablets only a plugin that takes their whole width wants this.
 */
export const hideControlsUnder = (ident: PluginName, devices = '#device-mobile'): string =>
  `${devices} .on${ident} #bottom-wrapper { visibility: hidden; transition: visibility 0s var(--slow) }`;

/** For a plugin's `__css`: on phones the map becomes a card behind the sheet, and its controls go. */
export const moveMapBehindSheet = (ident: PluginName): string =>
  whileOpen(behindSheet, ident) + hideControlsUnder(ident);

/** The same, and on larger screens the map's centre moves into the room that the side pane leaves. */
export const makeRoomForPane = (ident: PluginName): string =>
  moveMapBehindSheet(ident) + moveMapBesidePane(ident);

/** Only the part for larger screens, for a plugin that leaves the map in use on phones. */
export const moveMapBesidePane = (ident: PluginName): string => whileOpen(besidePane, ident);

/** On desktops the names beside the map's layers go, for a plugin whose labels or boxes reach there. */
export const foldLayerNames = (ident: PluginName): string => whileOpen(layerNames, ident);

/** The same for as long as the page has a class. */
export const foldLayerNamesWhile = (pageClass: string): string => whileClass(layerNames, pageClass);

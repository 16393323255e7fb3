import type { PluginName } from '@kovraCore';
import besidePane from './besidePane.css?inline';
import behindSheet from './behindSheet.css?inline';

const whileOpen = (css: string, ident: PluginName) => css.replaceAll('.on-plugin', `.on${ident}`);

/** For a plugin's `__css`: on phones the map becomes a card behind the sheet, and its controls go. */
export const moveMapBehindSheet = (ident: PluginName): string => whileOpen(behindSheet, ident);

/** The same, and on larger screens the map's centre moves into the room that the side pane leaves. */
export const makeRoomForPane = (ident: PluginName): string => whileOpen(behindSheet + besidePane, ident);

/** Only the part for larger screens, for a plugin that leaves the map in use on phones. */
export const moveMapBesidePane = (ident: PluginName): string => whileOpen(besidePane, ident);

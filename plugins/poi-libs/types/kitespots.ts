/*
 * Gives the shared spots behaviour its ident, glyph and popup for kite spots.
 */
import { glyphs } from '../../shared/ui/glyph/index';
import KiteSpotPopup from '../popups/KiteSpotPopup.svelte';
import { SpotsPoi } from '../base/SpotsPoi';

export const kitespots = new SpotsPoi('kitespots', glyphs.kitesurf, KiteSpotPopup);

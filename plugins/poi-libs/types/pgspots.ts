/*
 * Gives the shared spots behaviour its ident, glyph and popup for paragliding spots.
 */
import { glyphs } from '../../shared/ui/glyph/index';
import ParaglidingSpotPopup from '../popups/ParaglidingSpotPopup.svelte';
import { SpotsPoi } from '../base/SpotsPoi';

export const pgspots = new SpotsPoi('pgspots', glyphs.paraglider, ParaglidingSpotPopup);

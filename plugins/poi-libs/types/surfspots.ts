/*
 * Gives the shared spots behaviour its ident, glyph and popup for surf spots.
 */
import { glyphs } from '../../shared/ui/glyph/index';
import SurfSpotPopup from '../popups/SurfSpotPopup.svelte';
import { SpotsPoi } from '../base/SpotsPoi';

export const surfspots = new SpotsPoi('surfspots', glyphs.surf, SurfSpotPopup);

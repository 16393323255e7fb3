import { glyphs } from '../../shared/glyph/index';
import KiteSpotPopup from '../KiteSpotPopup.svelte';
import { SpotsPoi } from '../SpotsPoi';

export const kitespots = new SpotsPoi('kitespots', glyphs.kitesurf, KiteSpotPopup);

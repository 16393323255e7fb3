import { glyphs } from '../../shared/glyph/index';
import SurfSpotPopup from '../SurfSpotPopup.svelte';
import { SpotsPoi } from '../SpotsPoi';

export const surfspots = new SpotsPoi('surfspots', glyphs.surf, SurfSpotPopup);

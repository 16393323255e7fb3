/*
 * Exports the airport pane together with the styles that its page needs.
 */
import { makeRoomForPane } from '../shared/panes/make-room/index';
import pageCss from './page.css?inline';

export { default } from './AirportPane.svelte';
/**
 * The page's own rules come last, so they win over the others at equal specificity.
 */
export const __css = makeRoomForPane('airport') + pageCss;

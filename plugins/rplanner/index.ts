import { hideControlsUnder } from '../shared/panes/make-room/index';
import page from './page.css?inline';

export { default } from './RoutePlanner.svelte';
/** A lying phone keeps the map's legend beside it. */
export const __css = `${page}
  @media not all and (orientation: landscape) and (max-height: 500px) {
    ${hideControlsUnder('rplanner', ':is(#device-mobile, #device-tablet)')}
  }`;
/** Runs as the screen starts to move out, before its component goes. */
export { stopPlanner as ondestroy } from './openPlanner';

import { foldLayerNames, hideControlsUnder } from '../shared/panes/make-room/index';
import page from './page.css?inline';

export { default } from './StationPane.svelte';
export const __css = [
  page,
  hideControlsUnder('station', ':is(#device-mobile, #device-tablet)'),
  `@media (max-width: 1600px) { ${foldLayerNames('station')} }`,
].join('\n');
/** Runs as the screen starts to move out, before its component goes. */
export { stopLoading as ondestroy } from './loadStation';

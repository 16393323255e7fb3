import { store } from '@kovraCore';
import { hideControlsUnder } from '../shared/panes/make-room/index';
import page from './page.css?inline';

export { default } from './DetailPane.svelte';
export const __css = page + hideControlsUnder('detail', ':is(#device-mobile, #device-tablet)');
/** Runs as the screen starts to move out, before its component goes. */
export const ondestroy = (): void => void store.set('detailLocation', null);

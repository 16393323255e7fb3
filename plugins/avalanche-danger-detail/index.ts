/*
 * Passes on the pane and makes its styles from its name.
 */
import { moveMapBehindSheet } from '../shared/panes/make-room/index';

export { default } from './AvalancheBulletinPane.svelte';
export const __css = moveMapBehindSheet('avalanche-danger-detail');

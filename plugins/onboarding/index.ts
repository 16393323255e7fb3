/*
 * Puts the generated sheet rules before the page's own styles.
 */
import { moveMapBehindSheet } from '../shared/panes/make-room/index';
import page from './page.css?inline';

export { default } from './OnboardingSequence.svelte';

export const __css = moveMapBehindSheet('onboarding') + page;

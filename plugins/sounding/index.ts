import { createPageCss } from '../shared/forecast/sounding/index';

export { default } from './SoundingPane.svelte';

export const __css = createPageCss('sounding');

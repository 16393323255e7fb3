export { default as MobileHourScroller } from './MobileHourScroller.svelte';
export { default as MobileTimecode } from './MobileTimecode.svelte';
export type { MomentStore } from './ScrolledMoment';

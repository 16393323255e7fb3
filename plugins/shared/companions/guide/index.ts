export type { Block, GuideApp, GuideTab, HelpSection } from './content';
export { default as GuidePage } from './GuidePage.svelte';

export { default as Glyph } from './Glyph.svelte';
export { glyphs } from './glyphs';

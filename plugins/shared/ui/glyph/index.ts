export { default as Glyph } from './Glyph.svelte';
export { glyphs, type GlyphName } from './glyphs';

export { editorialHtml, filterHtml, inlineHtml, proseHtml, type HtmlRules } from './filterHtml';
export { default as SafeHtml } from './SafeHtml.svelte';

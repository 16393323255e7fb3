export { default } from './ArticleCard.svelte';

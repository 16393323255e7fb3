export { default } from './PromoCard.svelte';

export { default } from './AvalancheBulletinPane.svelte';

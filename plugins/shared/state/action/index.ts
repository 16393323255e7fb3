export { Action } from './Action.svelte';
export { retryAfterSignIn } from './retryAfterSignIn';
export { watchPresence } from './watchPresence';

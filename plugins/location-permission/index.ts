import { answerRequesters } from './requesters';

export { default } from './LocationPermissionPopup.svelte';

/** Leaving without a button is a refusal. */
export const ondestroy = (): void => answerRequesters(false);

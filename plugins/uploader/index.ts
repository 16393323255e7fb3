import { uploadForm } from './uploadForm.svelte';

export { default } from './UploadManager.svelte';
export { default as __css } from './page.css?inline';

/** Runs as the screen starts to move out, before its component goes. */
export const ondestroy = (): void => uploadForm.leave();

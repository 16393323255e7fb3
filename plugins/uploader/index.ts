/*
 * Appends the rules for the controls under the uploader to the page's own styles, and restores the
 * form on loading.
 */
import { hideControlsUnder } from '../shared/panes/make-room/index';
import page from './page.css?inline';
import { uploadForm } from './uploadForm.svelte';

export { default } from './UploadManager.svelte';
export const __css = page + hideControlsUnder('uploader');
export const onload = (): Promise<void> => uploadForm.restore();

import { hideControlsUnder } from '../shared/panes/make-room/index';
import page from './page.css?inline';
import { uploadForm } from './uploadForm.svelte';

export { default } from './UploadManager.svelte';
export const __css = page + hideControlsUnder('uploader');

/** Runs as the screen starts to move out, before its component goes. */
export const ondestroy = (): void => uploadForm.leave();

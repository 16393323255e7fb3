import { hideControlsUnder } from '../shared/panes/make-room/index';
import page from './page.css?inline';

export { default } from './UploadManager.svelte';
export const __css = page + hideControlsUnder('uploader');

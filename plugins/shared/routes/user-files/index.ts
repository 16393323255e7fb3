export { displayReadFile, displayUserFile, isUserFileShown, removeUserFile } from './displayUserFile';
export {
  decodeContentUrl,
  loadContent,
  loadUpload,
  shownUploadId,
  uploadShape,
  type DynamicUpload,
  type InlineUpload,
  type UploadInput,
  type UploadRecord,
} from './loadUpload';

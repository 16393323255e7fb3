export {
  coverUserFile,
  displayReadFile,
  displayUserFile,
  isUserFileShown,
  lacksPictures,
  lookAtUserFile,
  removeUserFile,
  showForeignPictures,
} from './displayUserFile';
export { forgetFile, isKeptByOther, keepFile, noteAboutFile, readKeptFile } from './keptFile';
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

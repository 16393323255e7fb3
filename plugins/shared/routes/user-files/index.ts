export {
  displayReadFile,
  displayUserFile,
  isUserFileShown,
  lacksPictures,
  removeUserFile,
  showForeignPictures,
} from './displayUserFile';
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

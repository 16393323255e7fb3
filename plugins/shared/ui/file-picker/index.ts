export { formatSize } from './formatSize';
export { readUserFile, userFileTypes, type UserFileRecord, type UserFileType } from './readUserFile';

export { formatSize } from './formatSize';
export { readText } from './readText';
export { readUserFile, userFileTypes, type UserFileRecord, type UserFileType } from './readUserFile';

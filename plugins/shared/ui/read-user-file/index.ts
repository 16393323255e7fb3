export { formatSize } from './formatSize';
export { keepEnd } from './keepEnd';
export { readText } from './readText';
export { readUserFile, userFileTypes, type UserFileRecord, type UserFileType } from './readUserFile';

export { readUserFile, userFileTypes, type UserFileRecord, type UserFileType } from './readUserFile';

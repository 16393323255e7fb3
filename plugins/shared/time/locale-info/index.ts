export { getLocaleInfo, type LocaleInfo } from './getLocaleInfo';

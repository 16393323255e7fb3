/*
 * Builds the options for choosing a language: automatic first, then the languages in the order of
 * the table. The Record type demands a name for every `LanguageCode`.
 */
import { store, trans, type LanguageCode } from '@kovraCore';

/** Each in its own words. */
// prettier-ignore
const languageNames: Record<LanguageCode, string> = {
  ar: 'عربي',
  bg: 'български език', bn: 'বাংলা', ca: 'català', cs: 'čeština', da: 'dansk', de: 'Deutsch', el: 'ελληνικά',
  en: 'English', es: 'español', et: 'eesti',
  fa: 'فارسی',
  fi: 'suomi', fr: 'français',
  he: 'עברית',
  hi: 'हिंदी', hr: 'hrvatski jezik', hu: 'magyar', id: 'Bahasa Indonesia', is: 'Íslenska', it: 'Italiano',
  ja: '日本語', ko: '한국어', lt: 'lietuvių kalba', nb: 'Norsk', nl: 'Nederlands', pl: 'polszczyzna',
  pt: 'Português', ro: 'Română', ru: 'русский', sk: 'slovenčina', sl: 'slovenščina', sq: 'Shqip',
  sr: 'српски језик', sv: 'svenska', ta: 'தமிழ்', th: 'ไทย', tr: 'Türkçe', uk: 'Українська', vi: 'Tiếng Việt',
  zh: '简体', 'zh-TW': '繁體',
};

/**
 * While `lang` is "auto", the first label also names the language in use, such as " - cs". Labels
 * are read at each call, so a list made earlier does not follow a change.
 */
export const getLanguageChoices = () => [
  {
    key: 'auto',
    value: trans.t.S_AUTOMATIC + (store.get('lang') === 'auto' ? ` - ${store.get('usedLang')}` : ''),
  },
  ...Object.entries(languageNames).map(([key, value]) => ({ key, value })),
];

// prettier-ignore
export const supportedLanguages = [
  'en', 'zh-TW', 'zh', 'ja', 'fr', 'ko', 'it', 'ru', 'nl', 'cs', 'tr', 'pl', 'sv', 'fi', 'ro', 'el', 'hu',
  'hr', 'ca', 'da', 'ar', 'fa', 'hi', 'ta', 'sk', 'uk', 'bg', 'he', 'is', 'lt', 'et', 'vi', 'sl', 'sr',
  'id', 'th', 'sq', 'pt', 'nb', 'es', 'de', 'bn',
] as const;

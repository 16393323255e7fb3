export interface LocaleInfo {
  locale: Intl.Locale;
  /** Weekday numbers as `Date` counts them, from Sunday with 0. */
  weekInfo: { firstDay: number; weekend: number[] };
  textInfo: { direction: 'ltr' | 'rtl' };
}

/** Newer engines have methods, older ones getters, some neither. */
type LocaleData = Intl.Locale & {
  getWeekInfo?: () => { firstDay?: number; weekend?: number[] };
  weekInfo?: { firstDay?: number; weekend?: number[] };
  getTextInfo?: () => { direction?: 'ltr' | 'rtl' };
  textInfo?: { direction?: 'ltr' | 'rtl' };
};

function createLocale(code: string): LocaleData {
  try {
    return new Intl.Locale(code);
  } catch {
    return new Intl.Locale('en-US');
  }
}

/** A language as the device speaks it, such as British English. */
const findRegion = (code: string): string =>
  navigator.languages.find((language) => language.startsWith(`${code}-`)) ?? code;

/** What the platform knows of a language's weeks and texts; a code that it refuses counts as American English. */
export function getLocaleInfo(code: string): LocaleInfo {
  const locale = createLocale(findRegion(code));
  const { firstDay = 7, weekend = [6, 7] } = locale.getWeekInfo?.() ?? locale.weekInfo ?? {};
  const { direction = 'ltr' } = locale.getTextInfo?.() ?? locale.textInfo ?? {};
  return {
    locale,
    weekInfo: { firstDay: firstDay % 7, weekend: weekend.map((day) => day % 7) },
    textInfo: { direction },
  };
}

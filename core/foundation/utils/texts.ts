import { HttpError } from '../network/errors';
import { supportedLanguages, type LanguageCode } from '../page/rootScope';

export function pad(value: number | string, width = 2): string {
  return String(value).padStart(width, '0');
}

export function capitalize(text: string): string {
  return text.charAt(0).toUpperCase() + text.slice(1);
}

/** Like `slice`, but without half of an emoji at the ends. */
export function sliceText(text: string, start: number, end?: number): string {
  return text.slice(start, end).replace(/^[\uDC00-\uDFFF]|[\uD800-\uDBFF]$/g, '');
}

/** Letters that are no plain one with an accent, as they are typed where the keyboard lacks them. */
const plainLetters: Record<string, string> = {
  ...{ Ø: 'O', ø: 'o', Ł: 'L', ł: 'l', Đ: 'D', đ: 'd', ı: 'i' },
  ...{ ß: 'ss', Æ: 'Ae', æ: 'ae', Œ: 'Oe', œ: 'oe' },
};

export function removeDiacritics(text: string): string {
  return text
    .normalize('NFD')
    .replace(/[\u0300-\u036f]/g, '')
    .replace(/[ØøŁłĐđıßÆæŒœ]/g, (letter) => plainLetters[letter]!);
}

/** Whether a name contains what somebody has typed, whatever its case and accents. */
export function isPartOfName(typed: string, name: string): boolean {
  // Capitals, of which Greek has but one sigma.
  const simplify = (text: string) => removeDiacritics(text).toUpperCase();
  return simplify(name).includes(simplify(typed.trim()));
}

/** The direction of a text's first letter. A canvas needs it: not every engine isolates there what it is told to. */
export const getTextDirection = (text: string): 'ltr' | 'rtl' =>
  /^\P{L}*[\p{Script=Arabic}\p{Script=Hebrew}]/u.test(text) ? 'rtl' : 'ltr';

export function escapeRegExp(text: string): string {
  return text.replace(/[.*+?^${}()|[\]\\]/g, '\\$&');
}

const references: Record<string, string> = {
  '&': '&amp;',
  '<': '&lt;',
  '>': '&gt;',
  '"': '&quot;',
  "'": '&#x27;',
  '/': '&#x2F;',
};

/** Makes a text show as written inside markup. */
export function sanitizeHTML(text: string): string {
  return String(text).replace(/[&<>"'/]/g, (character) => references[character]!);
}

export type TemplateValues = Readonly<Record<string, unknown>>;

function fill(text: string | null | undefined, toText: (name: string) => string): string {
  return (text ?? '').replace(/\{\{?\s*(.+?)\s*\}\}?/g, (_, name: string) => toText(name));
}

const valueText = (values: TemplateValues | undefined, name: string) =>
  values && Object.hasOwn(values, name) ? String(values[name]) : '';

/** Fills `{{name}}` and `{name}`. The values stay as they are: for texts shown as text only. */
export function template(text: string | null | undefined, values?: TemplateValues): string {
  return fill(text, (name) => valueText(values, name));
}

/** Fills `{{name}}` and `{name}` of a text that is used as markup: the values show as written. */
export function templateHtml(text: string | null | undefined, values?: TemplateValues): string {
  return fill(text, (name) => sanitizeHTML(valueText(values, name)));
}

/** A server that is down or a proxy answers with a page. */
const isPage = (text: string) => /^\s*</.test(text);

export function getErrorMessage(error: unknown): string {
  if (error instanceof HttpError)
    return error.responseText && !isPage(error.responseText) ? error.responseText : error.message;
  if (error instanceof Error) return error.message;
  if (typeof error === 'string') return error;
  if (typeof error !== 'object' || error === null) return 'Unknown error';
  if ('message' in error && typeof error.message === 'string') return error.message;
  try {
    return JSON.stringify(error);
  } catch {
    return String(error);
  }
}

/** Random, without the version and variant digits of a standard identifier. */
export function generateUuidV4(): string {
  const group = () =>
    Math.floor(65536 + Math.random() * 65536)
      .toString(16)
      .slice(1);
  return `${group()}${group()}-${group()}-${group()}-${group()}-${group()}${group()}${group()}`;
}

export function isValidLang(code: unknown): code is LanguageCode {
  return (supportedLanguages as readonly unknown[]).includes(code);
}

const stationTypes = ['ad', 'wmo', 'buoy', 'ship'];

export function isProfessionalStation(type: string): boolean {
  return stationTypes.includes(type);
}

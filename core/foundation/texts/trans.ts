import english from '../../../lang/en';
import { type TextGroup, type TextKey } from '../../../lang/textKeys';
import { createPauses } from '../network/createPauses';
import { logError } from '../network/errors';
import { importWith } from '../network/importWith';
import { createFollower } from '../page/createFollower';
import { assets, type LanguageCode } from '../page/rootScope';
import { store } from '../settings/store';
import { isValidLang, seoLangRegex, startupPath, tsMinute, wait } from '../utils';

export type { TextGroup, TextKey };

type Table = Record<string, string>;

const texts: Table = { ...english };

/** Groups whose English texts stand in for those of the language, which are still asked for. */
const missing = new Set<string>();
let showAnew = () => {};
const followMissing = createFollower((update) => {
  showAnew = update;
});

/**
 * Texts in the language in use. The core's are there from the start; those of a group only after `loadLangFile` of that
 * group. Components that read them here show those that come late, too.
 */
export const t = new Proxy(texts as Record<TextKey, string>, {
  get(_, key: TextKey) {
    if (missing.size) followMissing();
    return texts[key];
  },
});

// prettier-ignore
export const supportedLangFiles = [
  'accumulations', 'airport', 'alerts', 'appreview', 'articles', 'colors', 'consent', 'dashboards',
  'detail', 'distance', 'favs', 'garmin', 'hurricanes', 'info', 'langs', 'lib', 'livealerts', 'menu',
  'menudesc', 'notifications', 'onboarding', 'picker', 'products', 'radsat', 'register', 'reportissue',
  'search', 'settings', 'sounding', 'startuppromos', 'station', 'sunmoon', 'watchface', 'webcams',
  'widgetspromo',
] as const satisfies TextGroup[];

const englishGroups = import.meta.glob<{ default: Table }>('../../../lang/*/en.ts');

/** A lost request is made good before anybody sees English; on a line that is slow or silent nobody waits longer. */
const patienceMs = 3000;
const answerMs = 30_000;
const longestPauseMs = 10 * tsMinute;

const loads = new Map<string, Promise<void>>();
/** The same for the language's own tables, which may outlast a load that has failed. */
const ownLoads = new Map<string, Promise<void>>();
let chosenLang: LanguageCode = 'en';

/** The language that the browser asks for first. */
export const navigatorPreferredLang: string =
  globalThis.navigator?.languages?.[0] ?? globalThis.navigator?.language ?? 'en';

/** The user's setting counts most, then the language in the page's path, then the browser's. */
export function chooseLang(browserLang: string, path: string, setting: string): LanguageCode {
  const pathLang = seoLangRegex.exec(path)?.[1];
  const candidate = setting !== 'auto' && isValidLang(setting) ? setting : (pathLang ?? browserLang);
  if (isValidLang(candidate)) return candidate;
  const general = candidate.replace(/-.*/, '');
  return isValidLang(general) ? general : 'en';
}

/** The address of a group's table in the chosen language; the core's group is `main`. */
export function getUrlOfLangFile(group: TextGroup | 'main'): string {
  return `/${assets}/lang/${group === 'main' ? '' : `${group}/`}${chosenLang}.js`;
}

function report(group: TextGroup | 'main', error: unknown): void {
  logError('trans', 'Failed to load lang file', error, {
    tags: { id: group },
    extra: { filename: getUrlOfLangFile(group) },
  });
}

const importTable = (address: string) => import(/* @vite-ignore */ address) as Promise<{ default: Table }>;

let retryCount = 0;

/** Some browsers remember a failed import by its address, and any keeps what came in the table's place. */
const importAgain = (url: string) => importWith(() => importTable(`${url}#${++retryCount}`), [url.slice(1)]);

/** Asks for the language's own table until it is there. */
async function loadOwn(group: TextGroup | 'main'): Promise<void> {
  const pause = createPauses(undefined, longestPauseMs);
  const url = getUrlOfLangFile(group);
  for (let isFirst = true; ; isFirst = false) {
    try {
      const table = isFirst ? importTable(url) : importAgain(url);
      const module = await Promise.race([table, wait(answerMs)]);
      if (!module) throw new Error(`No answer in ${answerMs} ms`);
      Object.assign(texts, module.default);
      return;
    } catch (error) {
      if (isFirst) report(group, error);
    }
    await pause();
  }
}

async function loadEnglish(group: TextGroup | 'main'): Promise<void> {
  const load = englishGroups[`../../../lang/${group}/en.ts`];
  const table = (await load?.().catch(() => importAgain(`/${assets}/lang/${group}/en.js`)))?.default;
  // English takes no text away that is there in the language.
  for (const key in table) texts[key] ??= table[key]!;
}

/** English stands in while the language's own table stays away. Whoever shows it then changes over. */
async function loadGroup(group: TextGroup | 'main'): Promise<void> {
  if (chosenLang === 'en') return loadEnglish(group);
  const ownLoad = ownLoads.get(group) ?? loadOwn(group);
  ownLoads.set(group, ownLoad);
  const own = ownLoad.then(() => {
    if (missing.delete(group)) {
      showAnew();
      translatePage();
    }
    return true;
  });
  if (await Promise.race([own, wait(patienceMs)])) return;
  missing.add(group);
  await loadEnglish(group);
}

/** Resolves once the group's texts are in `t`. A load that failed is tried again by the next call. */
export function loadLangFile(group: TextGroup | 'main'): Promise<void> {
  if (group === 'main' && chosenLang === 'en') return Promise.resolve();
  const known = loads.get(group);
  if (known) return known;
  const load = loadGroup(group).catch((error: unknown) => {
    loads.delete(group);
    report(group, error);
    throw error;
  });
  loads.set(group, load);
  return load;
}

/** The name of a thing as it stands after other words. German nouns keep their capital. */
export const writeInline = (name: string): string =>
  chosenLang === 'de' ? name : name.toLocaleLowerCase(chosenLang);

const colons: Partial<Record<LanguageCode, string>> = { fr: '\u00A0: ', ja: '：', zh: '：', 'zh-TW': '：' };

/** A text before its value: with a colon, and the blanks around it, as the language writes them. */
export const writeLabel = (text: string): string => text + (colons[chosenLang] ?? ': ');

/** `KEY`, or `KEY|name:value` where the value fills the text's placeholder. */
function resolveReference(reference: string): string {
  if (!reference.includes('|')) return texts[reference] ?? reference;
  return reference.replace(/(\w+)\|\w+:(\w+)/, (whole, key: string, value: string) =>
    (texts[key] ?? whole).replace(/\{\{.*?\}\}/g, value),
  );
}

const isText = (node: Node | null): node is ChildNode => node?.nodeType === Node.TEXT_NODE;

/** How each attribute shows the text that it names. Texts with "<" are markup, so no value from outside may get into them. */
const attributes: Record<string, (element: Element, text: string) => void> = {
  'data-t': (element, text) => {
    if (text.includes('<')) element.innerHTML = text;
    else element.textContent = text;
  },
  'data-afterbegin': (element, text) => {
    if (isText(element.firstChild)) element.firstChild.remove();
    element.insertAdjacentHTML('afterbegin', text);
  },
  'data-beforeend': (element, text) => {
    if (isText(element.lastChild)) element.lastChild.remove();
    element.insertAdjacentHTML('beforeend', text);
  },
  'data-tooltipsrc': (element, text) => element.setAttribute('data-tooltip', text),
  'data-labelsrc': (element, text) => element.setAttribute('aria-label', text),
};

/** Names an element for those who can't see it; the name changes over when the language's own texts come late. */
export function nameElement(element: Element, reference: string): void {
  element.setAttribute('data-labelsrc', reference);
  element.setAttribute('aria-label', resolveReference(reference));
}

/** Translates what lies inside the root and carries a translation attribute. */
export function translateDocument(root: ParentNode): void {
  for (const [name, show] of Object.entries(attributes)) {
    for (const element of root.querySelectorAll(`[${name}]`)) {
      show(element, resolveReference(element.getAttribute(name)!));
    }
  }
}

/** Also tells those that have written texts themselves. */
function translatePage(): void {
  // The voice of a screen reader follows it.
  document.documentElement.lang = missing.has('main') ? 'en' : chosenLang;
  translateDocument(document.body);
  store.set('usedLang', chosenLang, { forceChange: true });
}

/** Fixes the language for this run; `usedLang` of the store tells it once the core's texts are there. */
export async function init(): Promise<void> {
  chosenLang = chooseLang(navigatorPreferredLang, startupPath, store.get('lang'));
  await loadLangFile('main');
  const { documentElement } = document;
  // Rules for every element ask for these classes: `:lang` would be tried on each, whatever the language.
  documentElement.classList.toggle('right-to-left', ['ar', 'fa', 'he'].includes(chosenLang));
  documentElement.classList.toggle('joined-letters', ['ar', 'fa', 'hi', 'bn'].includes(chosenLang));
  translatePage();
}

import * as v from 'valibot';
import { lenient, webAddress } from '../../state/answer-shapes/index';

export { default as WarningTag } from './WarningTag.svelte';

const text = lenient(v.string());

/** What every card of an article shows. */
export const articleCardShape = v.object({
  id: v.union([v.string(), v.number()]),
  title: v.string(),
  subtitle: text,
  slug: text,
  importance: text,
  coverPhoto: lenient(v.object({ src: webAddress })),
});

/** How grave the warning is that an article tells of; undefined for other articles. */
export const findWarningLevel = (importance = ''): string | undefined =>
  ['extreme', 'severe', 'moderate'].find((level) => importance.includes(level));

/** The address of a picture in a width, whatever else its query says. */
export function inWidth(address: string, widthPx: number): string {
  const url = new URL(address);
  url.searchParams.set('w', String(widthPx));
  return url.href;
}

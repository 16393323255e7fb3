import { utils } from '@kovraCore';

/** The page that a station's owner typed in, often without its scheme. Nothing where that is no web address. */
export function readOwnerLink(typed = ''): { href: string; text: string } | undefined {
  const hasScheme = /^[a-z][a-z+-]*:(?!\d)/i.test(typed.trim());
  const href = utils.toWebAddress(hasScheme ? typed : `https://${typed.trim()}`);
  return href ? { href, text: href.replace(/^https?:\/\/|\/$/g, '') } : undefined;
}

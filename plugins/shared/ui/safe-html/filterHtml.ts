import { utils } from '@kovraCore';
import createPurifier from 'dompurify';

/** What a piece of markup may hold. Everything else goes, but its text stays. */
export interface HtmlRules {
  tags: readonly string[];
  attributes: readonly string[];
}

/** A message: emphasis, line breaks and links. */
export const inlineHtml: HtmlRules = { tags: ['a', 'b', 'strong', 'i', 'em', 'br'], attributes: ['href'] };

/** A running text: paragraphs, lists and headings too. */
export const proseHtml: HtmlRules = {
  tags: [
    ...inlineHtml.tags,
    ...'p ul ol li h1 h2 h3 h4 h5 h6 blockquote code pre sub sup small u hr'.split(' '),
  ],
  attributes: inlineHtml.attributes,
};

const purifier = createPurifier(window);

purifier.addHook('afterSanitizeAttributes', (element) => {
  for (const name of ['href', 'src', 'poster']) {
    if (!utils.toWebAddress(element.getAttribute(name))) element.removeAttribute(name);
  }
  if (!element.hasAttribute('href')) return;
  element.setAttribute('target', '_blank');
  element.setAttribute('rel', 'noopener noreferrer');
});

/** The one filter for markup from outside. Addresses stay only if they are http(s); links open apart from the app. */
export function filterHtml(html: string, { tags, attributes }: HtmlRules = inlineHtml): string {
  return purifier.sanitize(html, {
    ALLOWED_TAGS: [...tags],
    ALLOWED_ATTR: [...attributes],
    ALLOW_DATA_ATTR: false,
    ALLOW_ARIA_ATTR: false,
  });
}

import { utils } from '@kovraCore';
import createPurifier from 'dompurify';

/** What a piece of markup may hold. Everything else goes, but its text stays. */
export interface HtmlRules {
  tags: readonly string[];
  attributes: readonly string[];
  /** Links to `#name` stay; their clicks are the caller's to follow. */
  anchors?: boolean;
  /** A frame stays only if it shows an address below this one. */
  framesBelow?: string;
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

/** An editor's piece: pictures, videos, tables and buttons too. Its `data-do` is for a `ClickHandler`. */
export const editorialHtml: HtmlRules = {
  tags: [
    ...proseHtml.tags,
    ...'div span figure figcaption img video source button table thead tbody tr th td'.split(' '),
  ],
  attributes: [
    ...'href id name class data-do title colspan rowspan src srcset alt loading'.split(' '),
    ...'type poster autoplay muted loop controls playsinline'.split(' '),
  ],
};

function confine(frame: Element) {
  // A frame of the app's own origin could reach the app, and lift its own limits.
  const isForeign = new URL(frame.getAttribute('src') ?? '', location.href).origin !== location.origin;
  frame.setAttribute(
    'sandbox',
    `allow-scripts allow-presentation allow-popups${isForeign ? ' allow-same-origin' : ''}`,
  );
  frame.setAttribute('allow', 'fullscreen *; encrypted-media; picture-in-picture');
}

const purifier = createPurifier(window);
let rules = inlineHtml;

purifier.addHook('uponSanitizeElement', (node, { tagName }) => {
  if (tagName !== 'iframe' || !rules.framesBelow) return;
  const frame = node as Element;
  if (!utils.toWebAddress(frame.getAttribute('src'))?.startsWith(`${rules.framesBelow}/`)) frame.remove();
});

purifier.addHook('afterSanitizeAttributes', (element) => {
  if (element.localName === 'iframe') confine(element);
  for (const name of ['src', 'poster']) {
    if (!utils.toWebAddress(element.getAttribute(name))) element.removeAttribute(name);
  }
  const href = element.getAttribute('href');
  if (rules.anchors && href?.startsWith('#')) return;
  if (!utils.toWebAddress(href)) return element.removeAttribute('href');
  element.setAttribute('target', '_blank');
  element.setAttribute('rel', 'noopener noreferrer');
});

/** The one filter for markup from outside. Addresses stay only if they are http(s); links open apart from the app. */
export function filterHtml(html: string, htmlRules: HtmlRules = inlineHtml): string {
  rules = htmlRules;
  return purifier.sanitize(html, {
    ALLOWED_TAGS: [...rules.tags, ...(rules.framesBelow ? ['iframe'] : [])],
    ALLOWED_ATTR: [...rules.attributes],
    ALLOW_DATA_ATTR: false,
    ALLOW_ARIA_ATTR: false,
  });
}

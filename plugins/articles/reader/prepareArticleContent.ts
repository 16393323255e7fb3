/*
 * Turns an article's body into the markup for the reader by text replacement, then filters the
 * result. Pictures come first: the placeholders contain `img` tags of their own, which the picture
 * step would otherwise wrap in zooming figures. Filtering comes last, so it also sees everything
 * that was written here. Buttons and pictures carry their action in `data-do`.
 */
import { servers, trans, utils } from '@kovraCore';
import { inWidth } from '../../shared/news/article-card/index';
import { editorialHtml, filterHtml } from '../../shared/ui/safe-html/index';
import { pictureHosts, videoFrames, videoStills, type Platform } from './embeds';

const pictureWidthPx = 362;
/**
 * The space before `src` keeps an attribute such as `data-src` from being taken for the address.
 */
const pictureTag = /<img\b[^>]*?\ssrc="([^"]*)"[^>]*>/gi;
const videoFrame = new RegExp(
  `<iframe\\b[^>]*?\\ssrc="${utils.escapeRegExp(videoFrames)}/([^"]*)"[^>]*></iframe>`,
  'gi',
);
/**
 * The `s` flag lets a post run over several lines, and the lazy middle ends it at the first
 * closing tag. The groups keep both tags, between which the placeholder goes.
 */
const post = /(<blockquote\b[^>]*twitter-tweet[^>]*>).*?(<\/blockquote>)/gis;

const escape = utils.sanitizeHTML;

function writeFigure(_tag: string, writtenSource: string): string {
  // In markup an address has its `&` written as `&amp;`. It is decoded once here and escaped again
  // on writing, or the entities would be doubled.
  const source = utils.toWebAddress(writtenSource.replaceAll('&amp;', '&'));
  if (!source) return '';
  // Widths of 362 and 724 pixels, for plain and dense screens.
  const [plain, dense] = [1, 2].map((density) => escape(inWidth(source, pictureWidthPx * density)));
  // Only pictures from the configured hosts use the addresses made for a width; others keep their
  // own.
  const sources = pictureHosts.includes(new URL(source).hostname)
    ? `src="${plain}" srcset="${plain} 1x, ${dense} 2x"`
    : `src="${escape(source)}"`;
  const action = `data-do="zoom,${escape(source)}"`;
  return `<figure class="image-wrapper"><img ${sources} ${action} loading="lazy" alt=""><button type="button" title="${escape(trans.t.ZOOM_IN)}" ${action}></button></figure>`;
}

const writeConsentBox = (platform: Platform, message: string) =>
  `<div class="cookie-consent"><p>${escape(message)}</p>` +
  `<button type="button" class="button" data-do="give-${platform}-cookie-consent">${escape(trans.t.ARTICLES_ACCEPT_COOKIES)}</button></div>`;

/**
 * The captured id runs to the closing quote and may bring a query: 'abc?start=5' asks for the
 * still of 'abc'.
 */
const writeVideoPlaceholder = (_frame: string, id: string) =>
  `<div class="youtube-consent">` +
  `<img class="still" src="${videoStills}/vi/${encodeURIComponent(id.split('?')[0]!)}/maxresdefault.jpg" loading="lazy" alt="">` +
  `<img class="play" src="${servers.webSite}/img/articles/youtube-play-icon.svg" alt="">` +
  `${writeConsentBox('youtube', trans.t.ARTICLES_YOUTUBE_COOKIE_CONSENT)}</div>`;

const writePostPlaceholder = (_post: string, opening: string, closing: string) =>
  `${opening}<div class="tweet-consent">` +
  `<img class="still" src="${servers.webSite}/img/articles/tweet-placeholder.jpg" loading="lazy" alt="">` +
  `${writeConsentBox('twitter', trans.t.ARTICLES_TWITTER_COOKIE_CONSENT)}</div>${closing}`;

/** An article's body as markup that is safe to show: pictures that zoom, and no embed that the user has not allowed. */
export function prepareArticleContent(content: string, consents: Record<Platform, boolean>): string {
  let html = content.replace(pictureTag, writeFigure);
  if (!consents.youtube) html = html.replace(videoFrame, writeVideoPlaceholder);
  if (!consents.twitter) html = html.replace(post, writePostPlaceholder);
  return filterHtml(html, {
    ...editorialHtml,
    anchors: true,
    framesBelow: consents.youtube ? videoFrames : undefined,
  });
}

/*
 * Resolves the configured addresses, keeps the consent for each platform in the store and puts
 * posts into sandboxed frames. The script in each frame posts its height to the parent, where one
 * listener for all frames sets theirs. The caller has to run the function that `framePosts`
 * returns, or the listener stays on the window and holds the frames.
 */
import { store, utils } from '@kovraCore';
import { postFrameScript } from './postFrameScript';

declare const __KOVRA_ARTICLES__: typeof import('../../../settings').articleSettings;

export type Platform = 'youtube' | 'twitter';

const settings = __KOVRA_ARTICLES__;
const resolve = (address: string) => new URL(address, document.baseURI);

/**
 * Users of these addresses add the slash themselves, so a closing one goes here; otherwise it
 * would be doubled.
 */
export const videoFrames = resolve(settings.videoFrames).href.replace(/\/$/, '');
export const videoStills = resolve(settings.videoStills).href.replace(/\/$/, '');
export const pictureHosts = settings.pictureHosts.map((address) => resolve(address).hostname);

export const EmbedConsent = {
  // Any stored record counts as consent; its version and time are not looked at.
  getPlatform: (platform: Platform): boolean => Boolean(store.get(`${platform}Consent`)),
  setPlatform(platform: Platform): void {
    store.set(`${platform}Consent`, { version: '2023/11', timestamp: Date.now(), explicit: true });
  },
};

const mostPostHeightPx = 2000;

const writePostPage = (post: string) => `<!doctype html><base target="_blank">
  <style>:root { color-scheme: dark } body { display: flow-root; margin: 0; font: 15px/1.4 system-ui }</style>
  <body>${post}
  <script>${postFrameScript}</script>
  <script async src="${utils.sanitizeHTML(resolve(settings.postScript).href)}"></script>`;

/**
 * Moves each post of filtered content into a frame without an origin, where the network's script draws it and can
 * reach nothing of the app. Yields what ends the frames' hold on the page.
 */
export function framePosts(content: HTMLElement): () => void {
  const frames = [...content.querySelectorAll('blockquote.twitter-tweet')].map((post) => {
    const frame = document.createElement('iframe');
    frame.className = 'post-frame';
    frame.title = post.textContent.trim();
    frame.sandbox.value = 'allow-scripts allow-popups allow-popups-to-escape-sandbox';
    // The markup must be read before the frame replaces the post's children, or the frame would
    // show itself instead of the text.
    frame.srcdoc = writePostPage(post.outerHTML);
    post.replaceChildren(frame);
    return frame;
  });
  const fitFrame = ({ source, data }: MessageEvent<{ postHeight?: unknown } | null>) => {
    // A frame without an origin can't be told by `origin`, so its window identifies it. Messages
    // from other windows find no frame and are ignored.
    const frame = frames.find(({ contentWindow }) => contentWindow === source);
    // A missing or unreadable height becomes NaN, which leaves the frame as it is, as 0 does. A
    // height of 5000 is cut to 2000.
    const height = Number(data?.postHeight);
    if (frame && height) frame.style.height = `${Math.min(height, mostPostHeightPx)}px`;
  };
  addEventListener('message', fitFrame);
  return () => removeEventListener('message', fitFrame);
}

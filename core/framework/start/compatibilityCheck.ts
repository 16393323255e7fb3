/*
 * Looks up two browser features among the globals at the start; for one that is absent it shows
 * the user an error message and logs it, and nothing is thrown or awaited.
 */
import { logError } from '../../foundation/network/errors';
import { platform } from '../../foundation/page/rootScope';
import { t } from '../../foundation/texts/trans';
import { templateHtml } from '../../foundation/utils';
import { displayTopMessage } from '../windows/topMessage';

const platformNames = { android: 'Android', ios: 'iOS', desktop: 'browser' };

/**
 * The key is what the message and the log print, the value the global looked up: IndexedDB is
 * found as `indexedDB`.
 */
const technologies = { ResizeObserver: 'ResizeObserver', IndexedDB: 'indexedDB' };

/** Tells the user what the web view lacks; the app starts all the same. */
export function init(): void {
  for (const [technology, name] of Object.entries(technologies)) {
    if (name in globalThis) continue;
    const html = templateHtml(t.BROWSER_SUPPORT_ERROR, { platform: platformNames[platform], technology });
    void displayTopMessage({ html, type: 'error', timeout: 10_000 });
    logError('compatibility-check', `${technology} not supported`);
  }
}

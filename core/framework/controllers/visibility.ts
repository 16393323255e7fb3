/*
 * Mirrors in the setting `visibility` whether the page is shown, at each change but not at the
 * start.
 */
import { store } from '../../foundation/settings/store';

export function init(): void {
  document.addEventListener('visibilitychange', () => store.set('visibility', !document.hidden));
}

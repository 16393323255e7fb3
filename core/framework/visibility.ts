import { store } from '../foundation/store';

export function init(): void {
  document.addEventListener('visibilitychange', () => store.set('visibility', !document.hidden));
}

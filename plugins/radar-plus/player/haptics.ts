import { rootScope, utils } from '@kovraCore';

interface Haptics {
  impact(options: { style: 'LIGHT' }): Promise<void>;
}

/** A light tap by the host; without one, Android vibrates for so long. */
export function tapLightly(fallbackMs: number): void {
  const haptics = utils.getNativePlugin<Haptics>('Haptics');
  if (haptics) haptics.impact({ style: 'LIGHT' }).catch(() => {});
  // Browsers complain of a vibration before the first touch.
  else if (rootScope.platform === 'android' && navigator.userActivation?.hasBeenActive !== false) {
    navigator.vibrate?.(fallbackMs);
  }
}

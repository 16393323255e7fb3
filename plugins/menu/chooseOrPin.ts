import { rootScope } from '@kovraCore';
import { LongTap } from '../shared/gestures/long-tap/index';

/** For an entry that a click or tap chooses; on touch screens a long tap pins it. */
export const chooseOrPin =
  (choose: (event: MouseEvent) => void, togglePin: () => void) => (el: HTMLElement) => {
    if (!rootScope.isMobileOrTablet) {
      el.addEventListener('click', choose);
      return () => el.removeEventListener('click', choose);
    }
    const longTap = new LongTap({ el, onClick: choose, onLongTap: togglePin });
    return () => longTap.destroy();
  };

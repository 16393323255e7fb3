export { default } from './MobileCalendarControl.svelte';

/** The hours get room while they are wanted; the map's buttons above make way. */
export const __css = `
  #plugin-mobile-calendar {
    height: 46px;
    transition: height 0.3s var(--ease);
  }

  #device-mobile #plugin-mobile-calendar:has(.mobile-calendar--expanded) {
    height: 66px;
  }

  #device-tablet #plugin-mobile-calendar {
    height: 64px;
  }
`;

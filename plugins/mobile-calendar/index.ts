export { default } from './MobileCalendarControl.svelte';

export const __css = `
  #plugin-mobile-calendar {
    height: 48px;
    pointer-events: auto;
  }

  #device-tablet #plugin-mobile-calendar {
    height: 64px;
  }
`;

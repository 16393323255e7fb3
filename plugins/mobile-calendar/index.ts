export { default } from './MobileCalendarControl.svelte';

export const __css = `
  #plugin-mobile-calendar {
    height: 46px;
    pointer-events: auto;
  }

  #device-tablet #plugin-mobile-calendar {
    height: 64px;
  }
`;

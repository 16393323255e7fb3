/**
 * Probes the browser once, on loading; without a window every flag is false. `touch` is also true
 * where only pointer events exist.
 */
const inPage = typeof window !== 'undefined';
const userAgent = inPage ? navigator.userAgent.toLowerCase() : '';
const touchNative = inPage && ('TouchEvent' in window || 'ontouchstart' in window);
const pointer = inPage && 'PointerEvent' in window;

export const browserFlags = {
  safari: userAgent.includes('safari') && !userAgent.includes('chrome'),
  pointer,
  touchNative,
  touch: touchNative || pointer,
  retina: inPage && window.devicePixelRatio > 1,
};

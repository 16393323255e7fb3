import '../page/pageGlobal';
import type { DeviceClass } from '../page/pageGlobal';

export type Platform = 'android' | 'ios' | 'desktop';

const hasPage = typeof document !== 'undefined';

/** Widest short side, in CSS pixels, of a phone. */
const phoneLimitPx = 500;

const fieldInUse = ':is(input, textarea):focus';

function detectPlatform(): Platform {
  const bridge = (globalThis as { Capacitor?: { getPlatform?: () => string } }).Capacitor;
  const named = bridge?.getPlatform?.();
  if (named === 'android' || named === 'ios') return named;
  const agent = hasPage ? navigator.userAgent : '';
  if (/android/i.test(agent)) return 'android';
  return /iPhone|iPod|iPad/.test(agent) ? 'ios' : 'desktop';
}

export const platform: Platform = detectPlatform();
export const device: DeviceClass = globalThis.K?.detectedDevice ?? 'mobile';

let lastInnerWidth: number | undefined;
let lastInnerHeight = 0;
/** The page's size without a keyboard. */
let fullSize = { width: 0, height: 0 };

/** A folding device may have become a phone or a tablet since the page was opened. */
function reloadWhenClassChanged(): void {
  const root = document.documentElement;
  if (!root.classList.contains('duo') || location.search.includes('forceDevice=')) return;
  if (innerWidth === lastInnerWidth) return;
  lastInnerWidth = innerWidth;
  const current: DeviceClass = Math.min(innerWidth, innerHeight) <= phoneLimitPx ? 'mobile' : 'tablet';
  if (current !== device) location.reload();
}

const readTextSize = () => getComputedStyle(document.documentElement).fontSize;

/** Tables and drawings take the size of their texts from the page that opens. */
function startAnewWithTextSize(): void {
  const textSize = readTextSize();
  document.addEventListener('visibilitychange', () => {
    // The system's settings are another app; what is being typed here outlasts a visit to them.
    if (!document.hidden && readTextSize() !== textSize && !document.querySelector(fieldInUse))
      location.reload();
  });
}

/** Keeps what the host draws at the screen's edge free, without the bare space of the system's own inset. */
function setSafeMargin(variable: '--margin-top' | '--margin-bottom', offsetPx: number, mostPx: number): void {
  const side = variable === '--margin-top' ? 'top' : 'bottom';
  const inset = `env(safe-area-inset-${side}, 0px)`;
  document.documentElement.style.setProperty(
    variable,
    `clamp(0px, calc(${inset} + ${offsetPx}px), ${mostPx}px)`,
  );
}

/** A keyboard shortens the page, but not the map: it would move, and be drawn anew. */
function holdMap(): void {
  const isTyping = document.querySelector(fieldInUse) && innerWidth === fullSize.width;
  const height = isTyping ? Math.max(innerHeight, fullSize.height) : innerHeight;
  fullSize = { width: innerWidth, height };
  document.documentElement.style.setProperty('--map-overhang', `${height - innerHeight}px`);
}

/** A keyboard that comes up shortens the page, and with it the sheet that the field is in. */
function keepFieldInSight(): void {
  const isShorter = innerHeight < lastInnerHeight;
  lastInnerHeight = innerHeight;
  // When the keyboard goes, the user may have scrolled on.
  if (!isShorter) return;
  document.querySelector(fieldInUse)?.scrollIntoView({ block: 'nearest' });
}

function adjustPage(): void {
  reloadWhenClassChanged();
  const { style } = document.documentElement;
  style.setProperty('--vh', `${innerHeight / 100}px`);
  if (platform === 'ios') {
    setSafeMargin('--margin-top', -9, 44);
    setSafeMargin('--margin-bottom', -10, 34);
  }
  if (device === 'desktop') return;
  holdMap();
  keepFieldInSight();
}

/** Fits the page to the device now and at every change of its size. */
export function init(): void {
  document.body.classList.add(`platform-${platform}`);
  adjustPage();
  startAnewWithTextSize();
  window.addEventListener('resize', adjustPage);
  window.addEventListener('orientationchange', adjustPage);
}

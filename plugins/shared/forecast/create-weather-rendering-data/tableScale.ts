import { utils } from '@kovraCore';

const usualRootPx = 16;
const rootPx =
  typeof document === 'undefined'
    ? usualRootPx
    : parseFloat(getComputedStyle(document.documentElement).fontSize);

/** Forecast tables grow with the device's text size, as long as a phone has room for some columns. */
export const tableScale = utils.clamp(rootPx / usualRootPx, 1, 1.5);

/** A size in px that a table has at the usual text size, as it is on this device. */
export const scaleTablePx = (px: number): number => Math.round(px * tableScale);

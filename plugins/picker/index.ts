export { getParams, ondestroy, onopen } from './desktopPicker';
export { default as __css } from './page.css?inline';

/** Where the page keeps its buttons and bars over the map; panes come and go and do not count. */
export const controls = [
  '#bottom-wrapper',
  '[data-plugin="bottom-controls-desktop"]',
  '#plugin-search-input',
  '#home-logo',
  '#plugin-rhpane-top',
  '#plugin-rhbottom',
].join();

function isSolid(part: Element): boolean {
  const { pointerEvents, visibility } = getComputedStyle(part);
  return pointerEvents !== 'none' && visibility !== 'hidden';
}

/**
 * Where buttons and bars cover the map. Comparing with their boxes costs next to nothing, while asking the page what
 * lies at a point takes longer than a whole frame may when it is done for many.
 */
export const findControlBoxes = (): DOMRect[] =>
  [...document.querySelectorAll(`:is(${controls}), :is(${controls}) *`)]
    .filter(isSolid)
    .map((part) => part.getBoundingClientRect())
    .filter(({ width, height }) => width && height);

/** Where the page keeps its buttons and bars over the map; panes come and go and do not count. */
export const controls = [
  '#bottom-wrapper',
  '[data-plugin="bottom-controls-desktop"]',
  '#plugin-search-input',
  '#home-logo',
  '#plugin-rhpane-top',
  '#plugin-rhbottom',
].join();

/** The boxes of all that the controls consist of. Outside them nothing needs to ask what covers a point, which is slow. */
export const findControlBoxes = (): DOMRect[] =>
  [...document.querySelectorAll(`:is(${controls}), :is(${controls}) *`)].map((part) =>
    part.getBoundingClientRect(),
  );

/** Whether a button or bar covers the map at this point of the page. */
export const isUnderControls = (x: number, y: number): boolean =>
  Boolean(document.elementFromPoint(x, y)?.closest(controls));

/**
 * Side of the cells, in pixels, in which satellite tiles hold one band inverted: the visible one in the north-western
 * cell and all of its colour, the infrared one in the others.
 */
export const checkerboardCellPx = 32;

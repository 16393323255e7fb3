/*
 * Builds the RGBA bytes of a gradient by finding, for each entry, the value that belongs there and
 * asking the colour scale for its colour.
 */
import type { Color } from '@kovraCore';
import { type ColorGradDef, createUnitToGrad, NoDataMark } from '../../shared/map/gl-lib/index';

const noDataColor = [136, 136, 136, 255];

/** The colours of the 256 entries, from the same scale as the flat map and the legend. */
export function createGradientTable(color: Color, gradDef: ColorGradDef): Uint8Array {
  const unitToGrad = createUnitToGrad(gradDef);
  const findValue = (entry: number) => {
    let { min, max } = gradDef;
    // Inverts `unitToGrad` by halving, which needs it to rise with the value. Thirty steps narrow
    // a range of 120 to about 0.0000001.
    for (let step = 0; step < 30; step++) {
      const middle = (min + max) / 2;
      if (unitToGrad(middle) < entry) min = middle;
      else max = middle;
    }
    // Qualitative scales are asked for whole numbers only.
    return color.qualitative ? Math.round(min) : min;
  };
  const table = new Uint8Array(256 * 4);
  for (let entry = 0; entry < 256; entry++) table.set(color.RGBA(findValue(entry)), entry * 4);
  // Overwrites just the first four bytes, so entry 0 is given up for missing data.
  if (gradDef.flags !== NoDataMark.none) table.set(noDataColor);
  return table;
}

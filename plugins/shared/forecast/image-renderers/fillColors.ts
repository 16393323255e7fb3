/*
 * Holds the colour scales that fill the temperature and air quality curves, as pairs of value and
 * colour. Keep the stops ascending: createValueGradient takes the first and last stop it gets as
 * the ends of its gradient, and a canvas rejects offsets outside 0 to 1.
 */
import { Color, type SourceGradient } from '@kovraCore';

/** Pale colours of air temperatures in K, to fill charts that carry text. */
export const tempFillStops: SourceGradient = [
  [203, 'rgb(255,209,233)'],
  [219, 'rgb(183,225,255)'],
  [233, 'rgb(229,137,255)'],
  [243, 'rgb(153,170,255)'],
  [258, 'rgb(192,195,243)'],
  [263, 'rgb(251,206,241)'],
  [268, 'rgb(195,251,253)'],
  [272, 'rgb(197,219,255)'],
  [274, 'rgb(206,255,203)'],
  [278, 'rgb(171,245,166)'],
  [283, 'rgb(238,239,175)'],
  [288, 'rgb(239,221,198)'],
  [293, 'rgb(241,205,205)'],
  [298, 'rgb(247,214,241)'],
  [303, 'rgb(248,218,249)'],
  [308, 'rgb(222,213,253)'],
  [331, 'rgb(208,200,251)'],
];

export const tempFillColors = new Color({ ident: 'tempFillColors', default: tempFillStops });

export const aqiFillColors = new Color({
  ident: 'aqiFillColors',
  default: [
    [0, 'rgb(133,230,133)'],
    [50, 'rgb(236,236,112)'],
    [100, 'rgb(247,194,141)'],
    [150, 'rgb(239,128,128)'],
    [200, 'rgb(206,117,214)'],
    [300, 'rgb(151,101,116)'],
  ],
});

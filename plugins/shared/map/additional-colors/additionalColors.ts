/*
 * Builds one core `Color` for each entry of a table of gradient stops when the module loads. The
 * key of an entry becomes the `ident` of its `Color`, its stops become the `default`, and `steps`
 * and `opaque` are passed on as they are. `satisfies` checks the entries against `Scale` but keeps
 * their literal keys, from which the exported ident type is derived. A new entry in the table is
 * therefore enough to add a colour and to extend the type.
 */
import { Color, utils, type SourceGradient } from '@kovraCore';

/**
 * Shared by the gas stops and by `pmDetail`. Both calls pass seven values beside these seven
 * colours, so a colour added or removed here needs the same change in both lists of values.
 */
const pollutionColors = [
  'rgb(9,173,249)',
  'rgb(125,182,209)',
  'rgb(170,183,189)',
  'rgb(194,195,125)',
  'rgb(255,152,27)',
  'rgb(255,89,47)',
  'rgb(236,78,231)',
];

/**
 * One gradient for both `no2Detail` and `so2Detail`, so a change here moves both. It has to stand
 * above `scales`, which reads it while the module loads.
 */
const gasStops = utils.createColorGradient(pollutionColors, [0, 1.5, 2, 3, 30, 40, 100]);

/**
 * The two optional fields reach `Color` as undefined where an entry leaves them out.
 */
interface Scale {
  /**
   * Pairs of a value and its colour. The lists written out below all rise in value.
   */
  stops: SourceGradient;
  /**
   * Set only by `blitz` and `wavePowerDetail`.
   */
  steps?: number;
  /**
   * Set only by `blitz`, whose stops are all partly transparent, with alpha falling from 0.94 to
   * 0.78.
   */
  opaque?: boolean;
}

/** Stops in the base unit of the quantity. */
const scales = {
  windDetail: {
    stops: [
      [0, 'rgb(243,243,243)'],
      [3, 'rgb(243,243,243)'],
      [4, 'rgb(0,200,254)'],
      [6, 'rgb(0,230,0)'],
      [10, 'rgb(254,174,0)'],
      [19, 'rgb(254,0,150)'],
      [100, 'rgb(151,50,222)'],
    ],
  },
  wavesDetail: {
    stops: [
      [0, 'rgba(255,255,255,0)'],
      [0.1, 'rgba(255,255,255,0)'],
      [1, 'rgb(180,180,255)'],
      [2.5, 'rgb(254,174,0)'],
      [20, 'rgb(255,255,255)'],
    ],
  },
  periodDetail: {
    stops: [
      [0, 'rgba(255,255,255,0)'],
      [5, 'rgba(255,255,255,0)'],
      [10, 'rgb(255,237,180)'],
      [20, 'rgb(180,255,180)'],
    ],
  },
  /** Cloud base above the ground. */
  altitudeDetail: {
    stops: [
      [0, 'rgb(255,197,254)'],
      [129, 'rgb(255,199,254)'],
      [149, 'rgb(255,167,179)'],
      [279, 'rgb(255,177,179)'],
      [299, 'rgb(175,203,255)'],
      [879, 'rgb(157,194,255)'],
      [914, 'rgb(159,255,170)'],
      [1499, 'rgb(163,255,172)'],
      [7999, 'rgb(255,255,255)'],
    ],
  },
  visibilityDetail: {
    stops: [
      [0, 'rgb(251,180,251)'],
      [1600, 'rgb(253,173,255)'],
      [2200, 'rgb(255,175,176)'],
      [5000, 'rgb(255,165,165)'],
      [6000, 'rgb(179,187,255)'],
      [8000, 'rgb(169,182,255)'],
      [9000, 'rgb(179,255,187)'],
      [15000, 'rgb(178,255,171)'],
      [20004, 'rgb(255,255,255)'],
    ],
  },
  dewpointSpreadDetail: {
    stops: [
      [0, 'rgb(251,180,251)'],
      [0.1, 'rgb(253,173,255)'],
      [0.25, 'rgb(255,175,176)'],
      [0.5, 'rgb(255,165,165)'],
      [1, 'rgb(179,187,255)'],
      [2, 'rgb(169,182,255)'],
      [3, 'rgb(179,255,187)'],
      [4, 'rgb(178,255,171)'],
      [5, 'rgb(255,255,255)'],
    ],
  },
  /** Age of a lightning trail, from 0 to 1. */
  blitz: {
    steps: 288,
    opaque: false,
    stops: [
      [0, 'rgba(12,0,0,0.94)'],
      [0.05, 'rgba(48,0,0,0.94)'],
      [0.1, 'rgba(100,20,0,0.94)'],
      [0.5, 'rgba(130,70,0,0.86)'],
      [1, 'rgba(140,130,20,0.78)'],
    ],
  },
  pmDetail: { stops: utils.createColorGradient(pollutionColors, [0, 10, 15, 25, 150, 200, 300]) },
  dustDetail: {
    stops: [
      [0, 'rgb(171,171,171)'],
      [10, 'rgb(148,137,118)'],
      [80, 'rgb(233,187,81)'],
      [1200, 'rgb(220,86,3)'],
    ],
  },
  coscDetail: {
    stops: [
      [0, 'rgb(214,214,214)'],
      [70, 'rgb(124,124,108)'],
      [110, 'rgb(164,157,72)'],
      [200, 'rgb(136,113,47)'],
      [450, 'rgb(95,73,73)'],
      [2200, 'rgb(248,112,112)'],
    ],
  },
  no2Detail: { stops: gasStops },
  so2Detail: { stops: gasStops },
  pollenDetail: {
    stops: [
      [0, 'rgb(227,252,224)'],
      [10, 'rgb(175,255,146)'],
      [20, 'rgb(247,252,111)'],
      [50, 'rgb(255,193,87)'],
      [100, 'rgb(255,130,247)'],
    ],
  },
  aqiGradientDetail: {
    stops: [
      [0, 'rgb(255,255,255)'],
      [40, 'rgb(225,255,214)'],
      [50, 'rgb(236,236,112)'],
      [100, 'rgb(247,194,141)'],
      [150, 'rgb(239,128,128)'],
      [200, 'rgb(206,117,214)'],
      [300, 'rgb(151,101,116)'],
    ],
  },
  wavePowerDetail: {
    steps: 1024,
    stops: [
      [0, 'rgb(196,198,246)'],
      [2, 'rgb(151,191,235)'],
      [10, 'rgb(158,243,210)'],
      [20, 'rgb(167,191,71)'],
      [30, 'rgb(229,251,141)'],
      [35, 'rgb(241,206,131)'],
      [70, 'rgb(245,192,169)'],
      [300, 'rgb(246,179,246)'],
    ],
  },
} satisfies Record<string, Scale>;

/**
 * The exact union of the table's keys; had `scales` been annotated as a `Record<string, Scale>`,
 * this would be plain `string`.
 */
export type AdditionalColorIdent = keyof typeof scales;

/** Colour scales of tables, strips and markers of one place; the map's own scales are the core's `colors`. */
export const additionalColors = Object.fromEntries(
  Object.entries<Scale>(scales).map(([ident, { stops, steps, opaque }]) => [
    ident,
    new Color({ ident, default: stops, steps, opaque }),
  ]),
) as Record<AdditionalColorIdent, Color>;

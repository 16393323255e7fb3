import type { TextKey } from '../../lang/textKeys';

/** A colour bar with a label at each line, in the unit that the user has chosen. */
export interface GradientLegend {
  isDiscrete?: false;
  /** Units that the bar can label, in the order in which a tap goes through them. */
  description: readonly string[];
  /** A value in the data unit, then one label for each unit. */
  lines: readonly (readonly [value: number, ...labels: (number | string)[]])[];
  /** What both ends mean, where words say more than figures. The labels of the lines are for plugins from outside then. */
  ends?: readonly [low: TextKey, high: TextKey];
}

/** One coloured box for each class. */
export interface DiscreteLegend {
  isDiscrete: true;
  hasEqualItemsWidth?: boolean;
  /** The icon tells classes of the same name apart. */
  labels: readonly (readonly [key: TextKey, color: string, icon?: string])[];
}

export type Legend = GradientLegend | DiscreteLegend;

export const cloudBaseLegend: GradientLegend = {
  description: ['m', 'ft'],
  lines: [
    [0, 0, 0],
    [200, 300, 1000],
    [500, 500, 1500],
    [1500, '1.5k', 5000],
  ],
};

export const thermalsLegend: GradientLegend = {
  description: ['m', 'ft'],
  lines: [
    [0, 0, 0],
    [1000, '1k', '3.3k'],
    [2000, '2k', '6.6k'],
    [3000, '3k', '10k'],
    [4000, '4k', '13k'],
    [6000, '6k', '20k'],
    [8000, '8k', '26k'],
  ],
};

export const seaTempLegend: GradientLegend = {
  description: ['°C', '°F'],
  lines: [
    [272, 0, 30],
    [282, 10, 50],
    [292, 20, 70],
    [302, 30, 85],
    [313, 40, 100],
  ],
};

export const cloudTopLegend: GradientLegend = {
  description: ['m', 'ft'],
  lines: [
    [0, 0, 0],
    [5000, '5k', 'FL150'],
    [9000, '9k', 'FL300'],
    [12000, '12k', 'FL400'],
    [15000, '15k', 'FL500'],
  ],
};

export const rainAccuLegend: GradientLegend = {
  description: ['mm', 'in'],
  lines: [
    [3, 3, '.1'],
    [10, 10, '.4'],
    [25, 25, '1.0'],
    [100, 100, '4.0'],
    [300, 300, '1ft'],
  ],
};

export const wetBulbLegend: GradientLegend = {
  description: ['°C', '°F'],
  lines: [
    [273, 0, 32],
    [291, 18, 64],
    [298, 25, 77],
    [302, 29, 84],
    [305, 32, 90],
  ],
};

export const avalancheLegend: DiscreteLegend = {
  isDiscrete: true,
  hasEqualItemsWidth: true,
  labels: [
    ['AVAL_NO_DATA', 'rgb(204,204,204)'],
    ['AVAL_LOW', 'rgb(186,211,124)'],
    ['AVAL_MODERATE', 'rgb(255,255,0)'],
    ['AVAL_CONSIDERABLE', 'rgb(254,152,0)'],
    ['AVAL_HIGH', 'rgb(253,0,0)'],
    ['AVAL_VERY_HIGH', 'rgb(180,0,0)'],
  ],
};

export const warningsLegend: DiscreteLegend = {
  isDiscrete: true,
  hasEqualItemsWidth: true,
  labels: [
    ['WARNING_MODERATE', 'rgb(179,179,0)'],
    ['WARNING_SEVERE', 'rgb(193,125,0)'],
    ['WARNING_EXTREME', 'rgb(165,0,0)'],
  ],
};

export const flightDangersLegend: DiscreteLegend = {
  isDiscrete: true,
  labels: [
    ['TURBULENCE_MODERATE2', 'rgb(230,153,51)', '\ue916'],
    ['TURBULENCE_SEVERE2', 'rgb(204,51,26)', '\ue916'],
    ['ICING_MODERATE2', 'rgb(70,150,220)', '\ue915'],
    ['ICING_SEVERE2', 'rgb(40,80,180)', '\ue915'],
  ],
};

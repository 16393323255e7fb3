/** The 17 levels of the weather data, from the ground up. */
export const levelIdents = [
  'surface',
  '100m',
  '975h',
  '950h',
  '925h',
  '900h',
  '850h',
  '800h',
  '700h',
  '600h',
  '500h',
  '400h',
  '300h',
  '250h',
  '200h',
  '150h',
  '10h',
] as const;

export type LevelIdent = (typeof levelIdents)[number];

export interface Level {
  ident: LevelIdent;
  /** hPa; the two levels near the ground have that of the ground. */
  pressure: number;
  /** Height above the sea over the tropics, in m; above the ground for the two lowest levels. */
  height: number;
  /** Shares of the wind that come from the pressure at sea level and from the jet streams. */
  fromPressure: number;
  fromJet: number;
  /** Share of the heights' drop towards the poles. */
  drop: number;
}

const level = (
  ident: LevelIdent,
  pressure: number,
  height: number,
  fromPressure: number,
  fromJet: number,
  drop: number,
): Level => ({ ident, pressure, height, fromPressure, fromJet, drop });

const levels: Record<LevelIdent, Level> = {
  surface: level('surface', 1013, 0, 1, 0, 0),
  '100m': level('100m', 1001, 100, 1, 0, 0),
  '975h': level('975h', 975, 330, 1, 0, 0.02),
  '950h': level('950h', 950, 560, 1, 0.02, 0.04),
  '925h': level('925h', 925, 790, 1, 0.04, 0.06),
  '900h': level('900h', 900, 1030, 0.98, 0.07, 0.08),
  '850h': level('850h', 850, 1510, 0.92, 0.13, 0.13),
  '800h': level('800h', 800, 2020, 0.84, 0.19, 0.18),
  '700h': level('700h', 700, 3150, 0.7, 0.32, 0.31),
  '600h': level('600h', 600, 4430, 0.56, 0.46, 0.46),
  '500h': level('500h', 500, 5880, 0.44, 0.61, 0.63),
  '400h': level('400h', 400, 7600, 0.33, 0.78, 0.82),
  '300h': level('300h', 300, 9700, 0.22, 0.95, 0.97),
  '250h': level('250h', 250, 10960, 0.17, 1, 1),
  '200h': level('200h', 200, 12430, 0.14, 0.95, 1),
  '150h': level('150h', 150, 14230, 0.1, 0.72, 0.93),
  '10h': level('10h', 10, 31000, 0, 0.2, 0.9),
};

export const getLevel = (ident: string): Level | undefined =>
  Object.hasOwn(levels, ident) ? levels[ident as LevelIdent] : undefined;

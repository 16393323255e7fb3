/*
 * Turns the numeric codes of an airspace into what a reader sees: a short and a long name with a
 * pair of colours, and a text for each height limit. Names and colours come from two constant
 * tables, the class being looked up first and the type only where the class gives no name. Codes
 * missing from the tables get a fallback instead of an error. Whether airspaces show at all is
 * read from the store on each call.
 */
import { format, store, trans, utils } from '@kovraCore';

/** For badges, then for outlines and fills. */
export type AirspaceColors = readonly [dark: string, light: string];

export interface AirspaceLimit {
  value: number;
  /** 0 metres, 1 feet, 6 flight level. */
  unit: number;
  /** 0 counts from the ground. */
  referenceDatum: number;
}

const red: AirspaceColors = ['rgb(177 0 0)', 'rgb(255 47 47)'];
const purple: AirspaceColors = ['rgb(99 0 99)', 'rgb(244 79 244)'];
const blue: AirspaceColors = ['rgb(2 114 155)', 'rgb(30 190 249)'];
const green: AirspaceColors = ['rgb(1 105 1)', 'rgb(44 245 44)'];
const yellow: AirspaceColors = ['rgb(161 134 0)', 'rgb(239 206 37)'];

/** By the code of the class. */
const classes: Record<number, [name: string, colors: AirspaceColors]> = {
  0: ['A', red],
  1: ['B', purple],
  2: ['C', purple],
  3: ['D', purple],
  4: ['E', blue],
  5: ['F', blue],
  6: ['G', green],
};

/**
 * Has no entry in `classes`; the type tells such airspaces apart.
 */
const specialUse = 8;

/** What an airspace of special use is there for. */
const specialUses: readonly (readonly [name: string, colors: AirspaceColors])[] = [
  ['Other', green],
  ['Restricted', red],
  ['Danger', yellow],
  ['Prohibited', red],
  ['CTR', purple],
  ['Transp. Mand. Zone', yellow],
  ['Radio Mand. Zone', blue],
  ['TMA', purple],
  ['Temp. Res. Area', yellow],
  ['Temp. Segregated Area', yellow],
  ['Flight Inf. Region', green],
  ['Upper FIR', green],
  ['Air Def. Ident. Zone', yellow],
  ['Airport Traffic Zone', blue],
  ['Mil. Airport Traff. Zone', purple],
  ['Airway', green],
  ['Mil. Trng Route', green],
  ['Alert Area', yellow],
  ['Warning Area', yellow],
  ['Protected Area', green],
  ['Heli. Traff. Zone', green],
  ['Gliding Sector', green],
  ['Transponder Setting', blue],
  ['Traff. Info. Zone', blue],
  ['Traff. Info. Area', blue],
  ['Military Trng Area', red],
  ['Control Area', blue],
  ['ACC Sector', blue],
  ['Aerial Sport Activity', green],
  ['Low Alt. Ovrflght Rest.', blue],
  ['Military Route', blue],
  ['TSA/TRA Feeding Rte', blue],
  ['VFR Sector', green],
  ['FIS Sector', green],
  ['Lower Traff. Area', green],
  ['Upper Traff. Area', green],
];

/** Codes that nobody knows count as "Other", but in the colour of danger: green would tell that they are harmless. */
export function getAirspaceInfo(icaoClass: number, type: number) {
  // Undefined for 7, 8 and any other code without an entry, which then go on to the type.
  const known = classes[icaoClass];
  if (icaoClass !== specialUse && known) {
    const [descShort, color] = known;
    // The text is looked up on each call, so it follows the language loaded by then; class 4 gives
    // "E" and, in English, "Airspace class E".
    return { color, descShort, descLong: utils.template(trans.t.AIRSPACE_CLASS, { letter: descShort }) };
  }
  // The type is the position in `specialUses`, so entries must keep their order: 4 gives CTR. Type
  // 99 finds nothing and gives "Other" in yellow, while type 0 gives the same name in green.
  const [descLong, color] = specialUses[type] ?? [specialUses[0]![0], yellow];
  return { color, descShort: 'SUA', descLong };
}

/**
 * Keyed by the unit's code, hence the gap between 1 and 6.
 */
const amounts: Record<number, (value: number) => string> = {
  0: (value) => `${value}m`,
  1: (value) => `${format.thousands(value)}ft`,
  6: (value) => `FL${value}`,
};

export function formatAirspaceLimit({ value, unit, referenceDatum }: AirspaceLimit): string {
  const isAboveGround = referenceDatum === 0;
  // Comes before the unit is looked at, so zero feet and zero metres read the same. Zero from
  // another datum keeps its number, as in "0ft".
  if (isAboveGround && value === 0) return 'GND';
  // A unit without an entry leaves the bare number, so 300 reads "300".
  const amount = amounts[unit]?.(value) ?? String(value);
  return isAboveGround ? `${amount} AGL` : amount;
}

/** Airspaces go with the airports on the map. */
export const airspacesVisible = (): boolean =>
  store.get('displayAirspaces') && store.get('pois') === 'metars';

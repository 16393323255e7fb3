import { findDeclination } from '../world/declination';
import { hashNumber } from '../world/noise';
import type { Airport } from './airport';
import { writeDigits } from './reportGroups';

/** A runway or a helipad. */
export interface Strip {
  /** The designators of the low and the high end; a helipad has only the first. */
  idents: [string, string?];
  /** The middle, in metres from the airport's place. */
  east: number;
  north: number;
  /** True degrees from the low end to the high one. */
  heading: number;
  lengthM: number;
  widthM: number;
  surface: 'Asphalt' | 'Concrete' | 'Grass';
  isClosed: boolean;
}

export const metresPerDegree = 111_320;

/** Metres east and north of a point that lies ahead and to the right, seen along a heading. */
export function moveAlong(heading: number, ahead: number, right = 0): { east: number; north: number } {
  const [sine, cosine] = [Math.sin((heading * Math.PI) / 180), Math.cos((heading * Math.PI) / 180)];
  return { east: ahead * sine + right * cosine, north: ahead * cosine - right * sine };
}

function layOutHelipads({ seed }: Airport): Strip[] {
  const heading = Math.round(hashNumber(seed, 1) * 180);
  return [0, 1].map((i) => ({
    idents: [`H${i + 1}`],
    ...moveAlong(heading, i ? 30 : -30),
    heading,
    lengthM: i ? 20 : 28,
    widthM: i ? 20 : 28,
    surface: i ? 'Asphalt' : 'Concrete',
    isClosed: false,
  }));
}

/** A main runway; large airports have a parallel one, many a crossing one, which may be closed. */
export function layOutRunways(airport: Airport): Strip[] {
  if (airport.isHeliport) return layOutHelipads(airport);
  const { seed, isLarge } = airport;
  const declination = findDeclination(airport);
  const number = 1 + Math.floor(hashNumber(seed, 1) * 18);
  const lengthM = Math.round((isLarge ? 300 : 170) + hashNumber(seed, 2) * 90) * 10;
  const findHeading = (low: number) => (Math.round(low * 10 + declination + 3) + 360) % 360;
  const heading = findHeading(number);

  const lay = (low: number, sides: string, ahead: number, right: number, share: number): Strip => ({
    idents: [writeDigits(low) + (sides[0] ?? ''), writeDigits(low + 18) + (sides[1] ?? '')],
    ...moveAlong(heading, ahead, right),
    heading: findHeading(low),
    lengthM: Math.round((lengthM * share) / 10) * 10,
    widthM: share < 0.7 ? 30 : 45,
    surface: isLarge && share === 1 ? 'Concrete' : 'Asphalt',
    isClosed: false,
  });

  const strips = isLarge
    ? [lay(number, 'LR', 0, -520, 1), lay(number, 'RL', -260, 520, 0.85)]
    : [lay(number, '', 0, -120, 1)];
  const luck = hashNumber(seed, 3);
  if (luck < 0.6) {
    const crossing = lay(
      ((number + 6) % 18) + 1,
      '',
      lengthM * 0.33,
      isLarge ? 0 : -200,
      isLarge ? 0.7 : 0.5,
    );
    strips.push({ ...crossing, isClosed: luck < 0.2, surface: isLarge || luck < 0.2 ? 'Asphalt' : 'Grass' });
  }
  return strips;
}

/** A strip as the airport's record tells it. */
export function describeStrip({ lat, lon, elevation, seed }: Airport, strip: Strip, index: number) {
  const toFeet = (metres: number) => Math.round(metres / 0.3048);
  const describeEnd = (end: 'le' | 'he', ident: string, ahead: number, turn: number) => {
    const { east, north } = moveAlong(strip.heading, ahead);
    const degreesEast = (strip.east + east) / metresPerDegree / Math.cos((lat * Math.PI) / 180);
    return {
      [`${end}_ident`]: ident,
      [`${end}_latitude_deg`]: Number((lat + (strip.north + north) / metresPerDegree).toFixed(6)),
      [`${end}_longitude_deg`]: Number((lon + degreesEast).toFixed(6)),
      [`${end}_elevation_ft`]: toFeet(elevation),
      [`${end}_heading_degT`]: (strip.heading + turn) % 360,
    };
  };
  const [low, high] = strip.idents;
  return {
    id: seed * 10 + index,
    closed: strip.isClosed,
    length_ft: toFeet(strip.lengthM),
    width_ft: toFeet(strip.widthM),
    surface: strip.surface,
    lighted: strip.surface === 'Grass' || low === 'H2' ? 0 : 1,
    ...describeEnd('le', low, high ? -strip.lengthM / 2 : 0, 0),
    ...(high && describeEnd('he', high, strip.lengthM / 2, 180)),
  };
}

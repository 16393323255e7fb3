/*
 * Turns raw observations into cells with text and colour, and joins stations and sensors into one
 * list. A station keeps its item even when a value is missing, while a sensor without an index is
 * dropped.
 */
import { colors, metrics, utils } from '@kovraCore';
import { aqiBandIcon, aqiColor } from '../aqi/index';
import type { Observation } from '../observation/index';

interface Cell {
  isValid: boolean;
  value: string;
  /** Pale, for dark text. */
  color: string;
}

export interface StationItem {
  type: 'station';
  temp: Cell;
  wind: Cell;
}

export interface SensorItem {
  type: 'airq';
  aqi: Cell & { icon: string };
}

const lighten = -80;
/**
 * One object serves all missing values, so no caller may change it.
 */
const missing: Cell = { isValid: false, value: '---', color: 'rgb(221, 221, 221)' };
const shownSensors = 4;

export const isMeasuring = ({ temp, wind }: Observation): boolean =>
  utils.isValidNumber(temp) || utils.isValidNumber(wind);

function createTempCell({ temp }: Observation): Cell {
  if (!utils.isValidNumber(temp)) return missing;
  // Observations are in °C, but the metric and the colour scale are given kelvin.
  const kelvin = utils.c2kelvin(temp);
  return {
    isValid: true,
    value: `${metrics.temp.convertNumber(kelvin)}°`,
    color: colors.temp.colorDark(kelvin, lighten),
  };
}

function createWindCell({ wind }: Observation): Cell {
  if (!utils.isValidNumber(wind)) return missing;
  return {
    isValid: true,
    value: metrics.wind.convertValue(wind),
    color: colors.wind.colorDark(wind, lighten),
  };
}

/** In the units that the user has now. */
export const createStationItems = (stations: readonly Observation[]): StationItem[] =>
  stations.map((station) => ({
    type: 'station',
    temp: createTempCell(station),
    wind: createWindCell(station),
  }));

export const createSensorItems = (sensors: readonly Observation[]): SensorItem[] =>
  sensors.flatMap(({ aqi }) => {
    if (!utils.isValidNumber(aqi)) return [];
    // The text, icon and colour all use the floored index, so they can not disagree.
    const value = Math.floor(aqi);
    const icon = aqiBandIcon(value);
    return [
      { type: 'airq', aqi: { isValid: true, value: String(value), icon, color: aqiColor(value, true) } },
    ];
  });

/** A few of each kind, so that the round stays short: sensors take the place of the farther stations. */
export function joinItems(
  stations: readonly StationItem[],
  sensors: readonly SensorItem[],
): (StationItem | SensorItem)[] {
  // A copy, since `push` and `splice` below would change the caller's list.
  const joined: (StationItem | SensorItem)[] = [...stations];
  if (!sensors.length) return joined;
  // With no stations the other branch runs: `splice` starts at the end of the empty list, so up to
  // four sensors show alone.
  const isShort = stations.length > 0 && stations.length < 5;
  if (isShort) joined.push(...sensors.slice(0, 3));
  else joined.splice(5, 3, ...sensors.slice(0, shownSensors));
  return joined;
}

/*
 * Writes the current weather of an airport as one line of text, ended by an equals sign.
 * writeMetar puts the groups in their fixed order; wind and sky come from the shared helpers,
 * while temperatures and pressure are written here, in a form that depends on the airport's code.
 */
import type { Weather } from '../world/weatherAt';
import { isNorthAmerican, writeDigits, writeSky, writeTime, writeWind } from './reportGroups';

const toCelsius = (kelvin: number) => kelvin - 273.15;

function writeDegrees(kelvin: number): string {
  // Rounding comes before the sign, so -0.4 degrees are 00 and not M00.
  const value = Math.round(toCelsius(kelvin));
  return `${value < 0 ? 'M' : ''}${writeDigits(Math.abs(value))}`;
}

function writeTenths(kelvin: number): string {
  // A leading 1 stands for minus: -5.3 degrees become 1053.
  const value = Math.round(toCelsius(kelvin) * 10);
  return `${value < 0 ? 1 : 0}${writeDigits(Math.abs(value), 3)}`;
}

function writePressureAndRemarks(icao: string, { pressure, temperature, dewPoint }: Weather): string {
  if (!isNorthAmerican(icao)) return `Q${writeDigits(pressure / 100, 4)}`;
  // Only the last three digits of the tenths of a hectopascal: 101,325 Pa give SLP133, and A2992
  // in inches.
  const seaLevel = writeDigits(Math.round(pressure / 10) % 1000, 3);
  const exactDegrees = `T${writeTenths(temperature)}${writeTenths(dewPoint)}`;
  return `A${writeDigits(pressure / 33.864, 4)} RMK AO2 SLP${seaLevel} ${exactDegrees}`;
}

/** The report of an airport in the form that pilots read. */
export function writeMetar(icao: string, weather: Weather, ts: number): string {
  const groups = [
    icao,
    `${writeTime(ts)}Z`,
    writeWind(icao, weather),
    writeSky(icao, weather),
    `${writeDegrees(weather.temperature)}/${writeDegrees(weather.dewPoint)}`,
    writePressureAndRemarks(icao, weather),
  ];
  return `${groups.join(' ')}=`;
}

/*
 * Turns an observation with pairs of keys such as o3 and o3_aqi into a sorted list for display. A
 * pollutant is left out unless its index is a whole number from 0 up and its value is a valid
 * number.
 */
import { utils } from '@kovraCore';
import { isValidAqi } from './aqiBands';

export interface PollutantItem {
  name: string;
  /** In µg/m³. */
  value: number | string;
  aqi: number;
}

const names: Record<string, string> = {
  NO2: 'NO₂',
  NOX: 'NOₓ',
  O3: 'O₃',
  SO2: 'SO₂',
  PM25: 'PM2.5',
  CO2: 'CO₂',
};

export function pollutantDisplayName(pollutant: string): string {
  const name = pollutant.toUpperCase();
  return names[name] ?? name;
}

const listed = ['co', 'no2', 'o3', 'pm10', 'pm25', 'so2'];

/**
 * From 10 up a whole number; below that at most two decimals, as text only if digits were cut: 2.5
 * stays a number, 3.14159 becomes '3.14'.
 */
function roundValue(value: number): number | string {
  if (value >= 10) return Math.round(value);
  return Number(value.toFixed(2)) === value ? value : value.toFixed(2);
}

/** The measured pollutants, the worst first. */
export function listPollutants(observation: Readonly<Record<string, unknown>>): PollutantItem[] {
  return listed
    .flatMap((key) => {
      const [value, aqi] = [observation[key], observation[`${key}_aqi`]];
      if (!isValidAqi(aqi) || !utils.isValidNumber(value)) return [];
      return [{ name: pollutantDisplayName(key), value: roundValue(value), aqi }];
    })
    .sort((a, b) => b.aqi - a.aqi);
}

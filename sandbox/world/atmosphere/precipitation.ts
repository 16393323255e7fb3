/*
 * Turns moisture and warmth aloft into one code; the first matching case wins, so thunder hides
 * ice and snow, and freezing rain is tested before snow.
 */
import type { Air } from './air';
import type { Moisture } from './moisture';
import { kelvin } from './temperatures';

/** The codes that tell what falls. */
export const precipitation = {
  rain: 1,
  freezingRain: 3,
  mixedIce: 4,
  snow: 5,
  wetSnow: 6,
  rainAndSnow: 7,
  icePellets: 8,
  lightThunder: 9,
  thunder: 10,
  heavyThunder: 11,
} as const;

export function precipitationCode({ snow, temperature, lightning, rain }: Moisture, air: Air): number {
  if (lightning > 0.03) {
    return lightning > 2.5
      ? precipitation.heavyThunder
      : lightning > 0.4
        ? precipitation.thunder
        : precipitation.lightThunder;
  }
  const celsius = temperature - kelvin;
  // Mild air that slides over a frozen ground brings freezing rain.
  if (rain > 0.05 && celsius < 0.3 && celsius > -4.5 && air.warmth > 6.5) {
    // Colder ground air freezes more of the rain: -1 °C gives freezing rain, -2.5 mixed ice, -4
    // ice pellets.
    if (celsius > -1.8) return precipitation.freezingRain;
    return celsius > -3 ? precipitation.mixedIce : precipitation.icePellets;
  }
  if (snow > 0.8) return precipitation.snow;
  if (snow > 0.45) return precipitation.wetSnow;
  // Rain is also the answer when nothing falls, so callers must check amounts themselves.
  return snow > 0.18 ? precipitation.rainAndSnow : precipitation.rain;
}

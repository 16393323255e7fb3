import type { Air } from './atmosphere/air';
import type { Ground } from './ground';
import type { Moisture } from './atmosphere/moisture';

const radians = Math.PI / 180;
const dayMs = 86_400_000;

/** Height in degrees of the sun's middle at its rise and set: its rim comes first, and the air lifts it. */
const riseHeight = -0.833;

/** The sun's declination in radians, and how many hours it stands ahead of a clock that runs evenly. */
export function locateSun(ts: number): { declination: number; lead: number } {
  const days = (ts - Date.UTC(2000, 0, 1, 12)) / dayMs;
  const anomaly = (357.529 + 0.98560028 * days) * radians;
  const mean = 280.459 + 0.98564736 * days;
  const longitude = (mean + 1.915 * Math.sin(anomaly) + 0.02 * Math.sin(2 * anomaly)) * radians;
  const tilt = 23.439 * radians;
  const ascension = Math.atan2(Math.cos(tilt) * Math.sin(longitude), Math.cos(longitude)) / radians;
  const apart = ((((mean - ascension + 180) % 360) + 360) % 360) - 180;
  return { declination: Math.asin(Math.sin(tilt) * Math.sin(longitude)), lead: apart / 15 };
}

export function isSunUp(lat: number, lon: number, ts: number): boolean {
  const { declination, lead } = locateSun(ts);
  const afterNoon = ((ts / 3_600_000 + lead - 12) * 15 + lon) * radians;
  const [level, swing] = [
    Math.sin(lat * radians) * Math.sin(declination),
    Math.cos(lat * radians) * Math.cos(declination),
  ];
  return level + swing * Math.cos(afterNoon) > Math.sin(riseHeight * radians);
}

/** Sunrise, sunset and the end of civil twilight on the day that begins at `midnight`; each may be missing near the poles. */
export function findSunTimes(lat: number, lon: number, midnight: number) {
  const noonGuess = midnight + dayMs / 2;
  const { declination, lead } = locateSun(noonGuess);
  const solarNoonUtcHour = 12 - lon / 15 - lead;
  const utcDay = Math.round((noonGuess - solarNoonUtcHour * 3_600_000) / dayMs) * dayMs;
  const noon = utcDay + solarNoonUtcHour * 3_600_000;
  const halfDay = (height: number) => {
    const cosine =
      (Math.sin(height * radians) - Math.sin(lat * radians) * Math.sin(declination)) /
      (Math.cos(lat * radians) * Math.cos(declination));
    return Math.abs(cosine) <= 1 ? (Math.acos(cosine) / (2 * Math.PI)) * dayMs : undefined;
  };
  const [day, twilight] = [halfDay(riseHeight), halfDay(-6)];
  return {
    sunrise: day && Math.round(noon - day),
    sunset: day && Math.round(noon + day),
    dusk: twilight && Math.round(noon + twilight),
  };
}

/** The Moon's phase from 1 (new) over 5 (full) to 8. */
export function getMoonPhase(ts: number): number {
  const months = (ts - Date.UTC(2000, 0, 6, 18, 14)) / dayMs / 29.530588853;
  return (Math.round((months - Math.floor(months)) * 8) % 8) + 1;
}

const shade = ({ lowClouds, middleClouds, highClouds, fog }: Moisture) =>
  (1 - 0.66 * lowClouds) * (1 - 0.5 * middleClouds) * (1 - 0.2 * highClouds) * (1 - 0.4 * fog);

/** Power of the sun on level ground, W/m². */
export function solarPower({ sun }: Air, ground: Ground, moisture: Moisture): number {
  if (sun <= 0) return 0;
  const clear = 1070 * sun * 0.78 ** (0.55 / (sun + 0.05)) * (1 + ground.elevation * 0.00002);
  return clear * shade(moisture);
}

export function uvIndex({ sun }: Air, ground: Ground, moisture: Moisture): number {
  if (sun <= 0) return 0;
  return 12.6 * sun ** 2.35 * (1 + ground.elevation * 0.00009) * (0.25 + 0.75 * shade(moisture));
}

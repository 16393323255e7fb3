import { hashNumber } from '../world/noise';
import type { Site } from './sites';

const hourMs = 3_600_000;

/**
 * Whether a station is off the air. Only personal ones ever are: two in five lose their line for some hours every
 * third day, and a few that live on a solar panel report only by day.
 */
export function isOffAir({ kind, chance, lon }: Site, ts: number): boolean {
  if (kind !== 'pws' || chance >= 0.4) return false;
  const solarHours = ts / hourMs + lon / 15;
  const [day, hour] = [Math.floor(solarHours / 24), solarHours % 24];
  if (chance < 0.06) return hour < 8 || hour > 17;
  const seed = Math.floor(chance * 1e6);
  const start = 14 * hashNumber(seed, day);
  return (day + seed) % 3 === 0 && hour > start && hour < start + 5 + 5 * hashNumber(seed, day, 1);
}

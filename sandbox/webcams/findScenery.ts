import { hashNumber } from '../world/noise';
import { elevationAt, landShareAt } from '../world/terrain';

export interface Viewpoint {
  lat: number;
  lon: number;
  seed: number;
}

export interface Scenery {
  /** 0 on a plain, 1 among high mountains. */
  relief: number;
  water?: 'sea' | 'lake';
  isTown: boolean;
  isWooded: boolean;
}

/** What lies before a camera: mountains and coasts where the ground has them, the rest by chance. */
export function findScenery({ lat, lon, seed }: Viewpoint): Scenery {
  const around = [
    [0.14, 0],
    [0, 0.2],
    [-0.14, 0],
    [0, -0.2],
  ] as const;
  const highest = Math.max(...around.map(([north, east]) => elevationAt(lat + 2 * north, lon + 2 * east)));
  const isCoast = around.some(([north, east]) => landShareAt(lat + north, lon + east) < 0.4);
  return {
    relief: Math.min(Math.max((highest - 200) / 1500, 0), 1),
    water: isCoast ? 'sea' : hashNumber(seed, 21) < 0.25 ? 'lake' : undefined,
    isTown: hashNumber(seed, 22) < 0.45,
    isWooded: hashNumber(seed, 23) < 0.5,
  };
}

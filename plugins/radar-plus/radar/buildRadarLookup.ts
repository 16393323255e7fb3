import { colors, PrecomputedGradient, utils } from '@kovraCore';

/** By dBZ. Whatever colours the user chooses, weak echoes stay faint. */
const reflectivityAlphaStops = [
  [0, 0],
  [3, 20],
  [8, 100],
  [14, 180],
  [20, 220],
  [26, 240],
  [32, 255],
  [100, 255],
  [101, 0],
  [255, 0],
] as const;

/** The colours of the 256 steps of half a dBZ. */
export function buildRadarLookup(): Uint8Array {
  const { min, max } = colors.radar.getColor();
  const gradient = new PrecomputedGradient(colors.radar.getColorGradient(), 256, min, (min + max) / 2, false);
  const entries = gradient.precomputedColors;
  for (let entry = 0; entry < 256; entry++) {
    const dbz = entry / 2;
    const upper = reflectivityAlphaStops.findIndex(([value]) => value > dbz);
    const [[from, fromAlpha], [to, toAlpha]] = [
      reflectivityAlphaStops[upper - 1]!,
      reflectivityAlphaStops[upper]!,
    ];
    entries[4 * entry + 3] = Math.round(utils.lerp(fromAlpha, toAlpha, (dbz - from) / (to - from)));
  }
  return entries;
}

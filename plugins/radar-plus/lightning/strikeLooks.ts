export const flashDurationMs = 25_000;
const flashDurationMainMs = 2000;
/** The ring sets out so long before the flash. */
export const ringLeadMs = 2000;
const soundKmPerMs = 0.00034;

const clamp = (value: number, least: number, most: number) => Math.min(Math.max(value, least), most);

/** How strikes look at a zoom of the facade; sizes are pixels of the page. */
export function getStrikeLooks(zoom: number, isPlaying = false) {
  const zoomScale = clamp((zoom - 3) / 8, 0, 1);
  const relPixelSize = 2 ** (8 * zoomScale - 8);
  const iconSize = 6 + 18 * zoomScale + 12 * relPixelSize;
  return {
    iconSize,
    /** The share of the glow in an icon's strength; the rest is its body's. */
    glowShare: 0.5 + 0.5 * zoomScale,
    visibilityMinutes: isPlaying ? 10 + 35 * zoomScale : 3 + 37 * zoomScale,
    trailSize: 3 + 200 * relPixelSize,
    trailAlpha: clamp(0.013 * zoom - 0.03, 0.008, 0.2),
    flashSize: 30 * zoom - 45,
    coronaSize: 1.6 * iconSize,
    coronaAlpha: 0.4 + 0.6 * zoomScale,
    ringThickness: 1.5 * 3 ** clamp((zoom - 8) / 3, 0, 1),
    ringAlpha: 0.03 * zoom,
  };
}

export type StrikeLooks = ReturnType<typeof getStrikeLooks>;

/** A great flash falls in on the icon and leaves a corona; `flicker` runs from 0.6 to 1. */
export function flashSizeAndAlpha(flashTime: number, looks: StrikeLooks, flicker: number) {
  const done = Math.min(flashTime / flashDurationMainMs, 1);
  const corona = looks.coronaAlpha * (1 - flashTime / flashDurationMs) ** 0.4 * flicker;
  return {
    size: Math.max(looks.flashSize * (1 - done) ** 2, looks.coronaSize),
    alpha: Math.max(1.3 * (1 - done ** 3), corona),
  };
}

/** How far the thunder has come, and how strongly that shows. */
export function getSoundWave(flashTime: number) {
  const travelledMs = flashTime + ringLeadMs;
  const phase = (2 * travelledMs) / (flashDurationMs + ringLeadMs) - 1;
  return { radiusKm: soundKmPerMs * travelledMs, strength: Math.max(1 - phase ** 8, 0) };
}

import {
  broadcast,
  colors,
  idbInstances,
  overlays,
  reloadSavedColors,
  store,
  valueCompareGradients,
  type Color,
  type ColorIdent,
  type NumericGradient,
  type OverlayIdent,
} from '@kovraCore';
import { writable } from 'svelte/store';
import * as v from 'valibot';
import { gradientShape } from '../../../shared/map/gradient-shape/index';
import { listOf } from '../../../shared/state/answer-shapes/index';

const { customColorsIdb } = idbInstances;

const scaleShape = v.picklist(Object.keys(colors) as ColorIdent[]);

/** `overlay` is the ident of a colour scale, in spite of its name. */
export const paletteShape = v.object({ overlay: scaleShape, gradient: gradientShape });

export type Palette = v.InferOutput<typeof paletteShape>;

const overlaysOfOtherName: Partial<Record<ColorIdent, OverlayIdent>> = {
  cclAltitude: 'ccl',
  levels: 'cloudtop',
  rainClouds: 'clouds',
  lightDensity: 'thunder',
  snow: 'snowcover',
  dust: 'dustsm',
  drought: 'drought40',
  soilMoisture: 'soilMoisture40',
  highAltitudeWind: 'flightDangers',
};

/** The overlay that shows a colour scale. */
export const colorToOverlay = (scale: ColorIdent): OverlayIdent | undefined =>
  overlaysOfOtherName[scale] ?? (Object.hasOwn(overlays, scale) ? (scale as OverlayIdent) : undefined);

/** Changes whenever a row has applied or reset a scale, so that the other rows look again. */
export const colorsUpdateCounter = writable(0);

async function readGradient(color: Color): Promise<NumericGradient> {
  if (!color.customColorsLoaded) await color.reloadCustomColor();
  return color.getColorGradient();
}

/** The gradient in use, and the user's own that it stands in for, if any. */
export async function readScale(color: Color) {
  const saved = await customColorsIdb.get(color.ident);
  return { gradient: await readGradient(color), own: saved?.own };
}

/** What the user has saved in the editor, where that differs from the default. */
export async function listCustomPalettes(): Promise<Palette[]> {
  const stored = v.parse(
    listOf(v.object({ id: scaleShape, gradient: gradientShape })),
    await customColorsIdb.getAll(),
  );
  const inUse = await Promise.all(stored.map(({ id }) => readGradient(colors[id])));
  return stored
    .filter(({ id }, index) => !valueCompareGradients(inUse[index], colors[id].defaultColorGradient))
    .map(({ id, gradient }) => ({ overlay: id, gradient }));
}

/** What the user has chosen by now, maybe on another device. */
async function loadSaved(scale: ColorIdent) {
  await customColorsIdb.loadFromCloud();
  return customColorsIdb.get(scale);
}

async function showScale(scale: ColorIdent): Promise<void> {
  await colors[scale].reloadCustomColor();
  // The load may have brought others, too.
  await reloadSavedColors();
  colorsUpdateCounter.update((count) => count + 1);
  const overlay = colorToOverlay(scale);
  if (overlays[store.get('overlay')].overlayColor === colors[scale]) broadcast.emit('redrawLayers');
  else if (overlay) overlays[overlay].onClick();
  broadcast.emit('metricChanged');
}

/** Shows it on all devices of the user, whose own gradient waits beside it. */
export async function applyPalette({ overlay: scale, gradient }: Palette): Promise<void> {
  const saved = await loadSaved(scale);
  const own = saved?.own === undefined ? (saved?.gradient ?? null) : saved.own;
  await customColorsIdb.put(scale, { id: scale, gradient: structuredClone(gradient), own });
  await showScale(scale);
}

/** Brings the user's own gradient back, or the default where they had none. */
export async function resetScale({ overlay: scale, gradient }: Palette): Promise<void> {
  const saved = await loadSaved(scale);
  // One that has taken the palette's place since stays.
  if (valueCompareGradients(gradient, saved?.gradient)) await colors[scale].removeCustomColor();
  await showScale(scale);
}

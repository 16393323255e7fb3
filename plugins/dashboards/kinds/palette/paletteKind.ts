/*
 * Joins the parts of the palette kind into one entry for the list of kinds. The default title
 * names the overlay that shows the scale, where there is one.
 */
import { overlays, trans, utils } from '@kovraCore';
import { glyphs } from '../../../shared/ui/glyph/index';
import { preferFittingTitle } from '../../state/itemTexts';
import { defineKind } from '../contract';
import ColorPaletteBlueprintCard from './ColorPaletteBlueprintCard.svelte';
import ColorPaletteCreationForm from './ColorPaletteCreationForm.svelte';
import ColorPaletteItemRow from './ColorPaletteItemRow.svelte';
import { colorToOverlay, paletteShape, type Palette } from './palette';

function defaultTitle(palette: Palette): string {
  const { t } = trans;
  const ident = colorToOverlay(palette.overlay);
  if (!ident) return t.DASHBOARDS_COLOR_PALETTE;
  // The scale "levels", for example, is named after the overlay "cloudtop". The general title goes
  // along as the second choice.
  const title = utils.template(t.DASHBOARDS_COLOR_PALETTE_DEFAULT_TITLE, {
    overlay: overlays[ident].getMenuName(true),
  });
  return preferFittingTitle(title, t.DASHBOARDS_COLOR_PALETTE);
}

/**
 * There are no `editFormFields`, so this kind adds nothing of its own to the edit form.
 */
export const paletteKind = defineKind<Palette>({
  type: 'color_palette',
  shape: paletteShape,
  blueprintCard: ColorPaletteBlueprintCard,
  creationForm: ColorPaletteCreationForm,
  row: ColorPaletteItemRow,
  defaultTitle,
  icon: () => glyphs.palette,
});

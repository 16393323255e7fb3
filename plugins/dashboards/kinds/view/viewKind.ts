/*
 * Ties the view item to its components and to the shape and title rule that come from the view
 * module.
 */
import { glyphs } from '../../../shared/ui/glyph/index';
import { defineKind } from '../contract';
import { viewDefaultTitle, viewShape, type View } from './view';
import ViewBlueprintCard from './ViewBlueprintCard.svelte';
import ViewCreationForm from './ViewCreationForm.svelte';
import ViewItemRow from './ViewItemRow.svelte';

export const viewKind = defineKind<View>({
  type: 'view',
  shape: viewShape,
  blueprintCard: ViewBlueprintCard,
  creationForm: ViewCreationForm,
  row: ViewItemRow,
  // Already fits viewShape: zoom 3 lies within its range of 0 to 24.
  defaultPayload: () => ({
    overlay: 'wind',
    model: 'ecmwf',
    pois: 'empty',
    icon: '',
    boundaries: { lat: 0, lon: 0, zoom: 3 },
  }),
  defaultTitle: viewDefaultTitle,
  icon: () => glyphs.map,
});

/*
 * Joins the parts of the favourite kind into one entry for the list of kinds. Title and icon both
 * depend on `favType`, as one kind covers five types of favourite.
 */
import { trans } from '@kovraCore';
import { favGlyph } from '../../../shared/favourites/favourite-kinds/index';
import { defineKind } from '../contract';
import FavBlueprintCard from './FavBlueprintCard.svelte';
import FavCreationForm from './FavCreationForm.svelte';
import FavItemRow from './FavItemRow.svelte';
import { favouriteShape, type Favourite } from './favourite';

/**
 * The keys are those that `favouriteShape` allows. A type added only there would get the general
 * title.
 */
const favItemTitles = {
  fav: 'DASHBOARDS_FAV_TITLE_PLACE',
  airport: 'DASHBOARDS_FAV_TITLE_AIRPORT',
  station: 'DASHBOARDS_FAV_TITLE_STATION',
  webcam: 'DASHBOARDS_FAV_TITLE_WEBCAM',
  route: 'DASHBOARDS_FAV_TITLE_ROUTE',
} as const;

export const favKind = defineKind<Favourite>({
  type: 'fav',
  shape: favouriteShape,
  blueprintCard: FavBlueprintCard,
  creationForm: FavCreationForm,
  row: FavItemRow,
  defaultTitle: ({ favType }) => trans.t[favItemTitles[favType] ?? 'DASHBOARDS_FAV'],
  icon: ({ favType, stationId }) => favGlyph(favType, stationId),
});

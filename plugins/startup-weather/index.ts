/*
 * Exports the weather element and, when it goes, hides the loader and resets the search field
 * under the key its names were written with.
 */
import { query } from '@kovraCore';
import { searchOwner } from './showPlaceName';

export { default } from './StartupWeather.svelte';

export function ondestroy(): void {
  query.hideLoader();
  query.reset(searchOwner);
}

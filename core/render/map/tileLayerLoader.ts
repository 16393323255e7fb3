import { store } from '../../foundation/settings/store';

const loadingLayers = new Set<string>();

/** Shows the loading mark while any layer reports that it loads. */
export function setTileLayerLoader(key: string, isLoading: boolean): void {
  const wasLoading = loadingLayers.size > 0;
  if (isLoading) loadingLayers.add(key);
  else loadingLayers.delete(key);
  const isNowLoading = loadingLayers.size > 0;
  if (isNowLoading !== wasLoading) store.set('tileLayerLoaderPresent', isNowLoading);
}

import { colors } from '../../catalogue/colors';
import { broadcast } from '../../foundation/events/broadcast';
import { customColorsIdb } from '../../foundation/collections/idbInstances';
import { isLoggedInPromise } from '../../foundation/user/user';

/** Fetches the colour scales that the user made on other devices. */
export async function init(): Promise<void> {
  if (!(await isLoggedInPromise()) || !(await customColorsIdb.loadFromCloud())) return;
  await Promise.all(Object.values(colors).map((color) => color.reloadCustomColor()));
  broadcast.emit('redrawLayers');
  // Legends and labels have the colours too.
  broadcast.emit('metricChanged');
}

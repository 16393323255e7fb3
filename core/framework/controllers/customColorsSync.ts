import { colors } from '../../catalogue/colors';
import { broadcast } from '../../foundation/events/broadcast';
import { customColorsIdb } from '../../foundation/collections/idbInstances';
import { logError } from '../../foundation/network/errors';
import { loadForEachUser } from '../../foundation/user/userState';

async function load(): Promise<void> {
  let isChanged = true;
  try {
    isChanged = await customColorsIdb.loadFromCloud();
  } finally {
    // Also where it fails: those of a former user have gone.
    if (isChanged) await showColors();
  }
}

async function showColors(): Promise<void> {
  await Promise.all(Object.values(colors).map((color) => color.reloadCustomColor()));
  broadcast.emit('redrawLayers');
  // Legends and labels have the colours too.
  broadcast.emit('metricChanged');
}

/** Fetches the colour scales that the user made on other devices. */
export function init(): void {
  loadForEachUser(load, (error) => logError('customColors', 'Unable to load colour scales', error));
}

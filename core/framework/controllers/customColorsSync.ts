import { reloadSavedColors } from '../../catalogue/colors';
import { broadcast } from '../../foundation/events/broadcast';
import { customColorsIdb } from '../../foundation/collections/idbInstances';
import { keepUpToDate } from '../../foundation/collections/keepUpToDate';
import { logError } from '../../foundation/network/errors';
import { loadForEachUser } from '../../foundation/user/userState';

async function load(): Promise<void> {
  let isChanged = true;
  try {
    isChanged = await customColorsIdb.loadFromCloud();
  } finally {
    // Also where it fails: those of a former user have gone.
    if (isChanged) await showSaved();
  }
}

async function showSaved(): Promise<void> {
  if (!(await reloadSavedColors())) return;
  broadcast.emit('redrawLayers');
  // Legends and labels have the colours too.
  broadcast.emit('metricChanged');
}

/** Fetches the colour scales that the user has made elsewhere. */
export function init(): void {
  const report = (error: unknown) => logError('customColors', 'Unable to load colour scales', error);
  loadForEachUser(load, report);
  keepUpToDate(customColorsIdb, () => void showSaved().catch(report));
}

import { valueCompareGradients, type Color } from '../../catalogue/Color';
import { colors } from '../../catalogue/colors';
import { broadcast } from '../../foundation/events/broadcast';
import { customColorsIdb } from '../../foundation/collections/idbInstances';
import { logError } from '../../foundation/network/errors';
import { loadForEachUser } from '../../foundation/user/userState';

/** Scales that the user is making, and has saved nowhere yet: a sign-in on the way must leave them. */
async function listUnsaved(): Promise<Color[]> {
  const saved = await customColorsIdb.getAll();
  const isSaved = (color: Color) =>
    saved.some(
      ({ id, gradient }) => id === color.ident && valueCompareGradients(gradient, color.getColorGradient()),
    );
  return Object.values<Color>(colors).filter((color) => color.hasCustomColor() && !isSaved(color));
}

async function load(): Promise<void> {
  const unsaved = await listUnsaved().catch(() => []);
  let isChanged = true;
  try {
    isChanged = await customColorsIdb.loadFromCloud();
  } finally {
    // Also where it fails: those of a former user have gone.
    if (isChanged) await showColors(unsaved);
  }
}

async function showColors(unsaved: Color[]): Promise<void> {
  const saved = Object.values<Color>(colors).filter((color) => !unsaved.includes(color));
  await Promise.all(saved.map((color) => color.reloadCustomColor()));
  broadcast.emit('redrawLayers');
  // Legends and labels have the colours too.
  broadcast.emit('metricChanged');
}

/** Fetches the colour scales that the user made on other devices. */
export function init(): void {
  loadForEachUser(load, (error) => logError('customColors', 'Unable to load colour scales', error));
}

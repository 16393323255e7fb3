import { NewestRun } from '../shared/state/latest-load/index';
import { removeUserFile, shownUploadId } from '../shared/routes/user-files/index';

const loads = new NewestRun();

/** Takes the viewer's file off the map; what is still on its way will not be shown. */
export function dropShownFile(): void {
  loads.cancel();
  removeUserFile();
  shownUploadId.set(undefined);
}

/** Makes room for another file, and yields the signal that ends its loads. */
export function beginFile(id: string | undefined): AbortSignal {
  dropShownFile();
  shownUploadId.set(id);
  return loads.start();
}

import { removeUserFile, shownUploadId } from '../shared/routes/user-files/index';

let loads: AbortController | undefined;

/** Takes the viewer's file off the map; what is still on its way will not be shown. */
export function dropShownFile(): void {
  loads?.abort();
  removeUserFile();
  shownUploadId.set(undefined);
}

/** Makes room for another file, and yields the signal that ends its loads. */
export function beginFile(id: string | undefined): AbortSignal {
  dropShownFile();
  shownUploadId.set(id);
  loads = new AbortController();
  return loads.signal;
}

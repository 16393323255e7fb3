import { broadcast } from '../../foundation/events/broadcast';
import { logError } from '../../foundation/network/errors';
import { download, getErrorMessage, getNativePlugin } from '../../foundation/utils';
import { getURL } from '../address/location';

interface SharePlugin {
  share: (options: { title: string; url: string }) => Promise<unknown>;
}

interface FilesystemPlugin {
  writeFile: (options: {
    path: string;
    data: string;
    directory: 'CACHE';
    encoding: 'utf8';
  }) => Promise<{ uri: string }>;
}

const isCancelled = (error: unknown) => /cancel/i.test(getErrorMessage(error));

function reportFailure(error: unknown, message: string): void {
  if (!isCancelled(error)) logError('share', message, error);
}

/** Offers the view on the screen to the host's other apps; where there are none, the app's own sheet does. */
export function share(): void {
  const sharing = getNativePlugin<SharePlugin>('Share');
  if (!sharing) return broadcast.emit('rqstOpen', 'share');
  sharing.share({ title: 'Weather on Kovra', url: getURL() }).catch((error: unknown) => {
    reportFailure(error, 'share failed');
    if (!isCancelled(error)) broadcast.emit('rqstOpen', 'share');
  });
}

/** Hands a text file to the user: through the host's sharing, else as a download. */
export async function saveFile(data: string, type: string, fileName: string): Promise<void> {
  const files = getNativePlugin<FilesystemPlugin>('Filesystem');
  const sharing = getNativePlugin<SharePlugin>('Share');
  if (!files || !sharing) {
    download(data, type, fileName);
    return;
  }
  try {
    const { uri } = await files.writeFile({ path: fileName, data, directory: 'CACHE', encoding: 'utf8' });
    await sharing.share({ title: fileName, url: uri });
  } catch (error) {
    reportFailure(error, 'saveFile failed');
  }
}

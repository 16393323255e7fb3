import { t } from '../texts/trans';
import { appServices } from './appServices';

let isOffered = false;

/**
 * For what the user has chosen and only a new start can bring: its code is gone with a former build. They say when, for
 * they may be in the middle of something.
 */
export async function offerNewStart(): Promise<void> {
  if (isOffered) return;
  isOffered = true;
  const buttons = [{ label: t.RETRY, primary: true, onclick: () => location.reload() }];
  const onclose = () => void (isOffered = false);
  const banner = await appServices.displayTopMessage({
    type: 'error',
    html: t.LOAD_FAILED,
    buttons,
    onclose,
  });
  // Another message may have taken its place before it opened.
  if (!banner?.isOpen) isOffered = false;
}

import { t } from '../texts/trans';
import { appServices } from './appServices';

let offer: Promise<boolean> | undefined;

async function askUser(): Promise<boolean> {
  let answer: (isDeclined: boolean) => void;
  const isDeclined = new Promise<boolean>((done) => (answer = done));
  const banner = await appServices.displayTopMessage({
    type: 'error',
    html: t.LOAD_FAILED,
    buttons: [{ label: t.RETRY, primary: true, onclick: () => location.reload() }],
    onclose: ({ ev }) => answer(ev !== undefined),
  });
  // Another message may have taken its place before it opened.
  return banner?.isOpen ? isDeclined : false;
}

/**
 * For what the user has chosen and only a new start can bring: its code is gone with a former build. They say when, for
 * they may be in the middle of something. Yields whether they would rather do without.
 */
export function offerNewStart(): Promise<boolean> {
  offer ??= askUser().finally(() => (offer = undefined));
  return offer;
}

import { appServices } from './appServices';
import { platform } from './rootScope';
import { store } from '../settings/store';
import { sanitizeHTML } from '../utils';

let isSupported: boolean | undefined;

const advice = [
  'What can you do? ',
  ...(platform === 'android' ? [' Update your Android System WebView component to the latest version.'] : []),
  ' Update your browser or Kovra application to the latest version. And try again please.',
].join('');

/** The reason may be a driver's text, so it shows as written. */
function showFailure(reason: string, explanation = ''): void {
  appServices.openWindow({
    ident: 'message-webgl-error',
    className: 'top-message bg-error',
    html: `It seems that ${store.get('overlay')} overlay failed. ${sanitizeHTML(reason)}\n\n${explanation}${advice}`,
  });
}

/** Tells the user that the map's GPU context could not be made or was lost. */
export function showWebGLContextFailure(reason: string): void {
  const overlay = store.get('overlay');
  showFailure(
    reason,
    `Overlay ${overlay} uses WebGL technology, that can occasionally fail on some devices.\n\n`,
  );
}

/** Whether there is a GPU to draw with; the first time it finds none, it tells the user. */
export function isWebGLSupported(): boolean {
  if (isSupported !== undefined) return isSupported;
  try {
    const canvas = document.createElement('canvas');
    isSupported = ['webgl2', 'webgl', 'experimental-webgl'].some((name) => canvas.getContext(name));
    if (!isSupported) showFailure('Your device/browser does not support WebGL or has it disabled.');
  } catch {
    isSupported = false;
    showFailure('An error occurred during WebGL initialization.');
  }
  return isSupported;
}

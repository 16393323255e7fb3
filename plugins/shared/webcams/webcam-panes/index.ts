import { foldLayerNames, makeRoomForPane } from '../../panes/make-room/index';
import pageCss from './page.css?inline';

declare const __KOVRA_WEBCAM_SITES__: { developers: string; administration: string };

const toAddress = (path: string) => new URL(path, location.href).href;

export const developersPage = toAddress(`${__KOVRA_WEBCAM_SITES__.developers}/webcams`);

/** The site where owners add a webcam, or edit the one with this id. */
export function openWebcamMicrosite(id?: number): void {
  const path = id === undefined ? 'add' : `edit/${id}`;
  window.open(toAddress(`${__KOVRA_WEBCAM_SITES__.administration}/webcams/${path}`), '_blank', 'noopener');
}

/** The page around the list and around a webcam's pane. */
export const getPageCss = (ident: 'webcams' | 'webcams-detail'): string =>
  makeRoomForPane(ident) + foldLayerNames(ident) + pageCss;

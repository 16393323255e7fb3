import { expect, test } from 'vitest';
import { setMap } from '../render/map/mapInstance';
import type { Plugin } from './plugin-classes/Plugin';
import { init } from './runRecord';
import * as wayBack from './wayBack';

test('a page that is left keeps large files, unless that would cost all else', () => {
  setMap({ getCenter: () => ({ lat: 47, lng: 8 }), getZoom: () => 7 } as never);
  let size = 1e6;
  const createScreen = (ident: string, getReturnParams: () => object) => {
    return { ident, pane: 'bottom', isOpen: true, isOpenOrOpening: true, getReturnParams };
  };
  const entries = [
    createScreen('upload', () => ({ content: 'a'.repeat(size) })),
    createScreen('uploader', () => ({ content: 'a'.repeat(size) })),
    createScreen('station', () => ({ id: 'ad-LSZH' })),
  ];
  wayBack.init(() => entries as unknown as Plugin[]);
  init();
  const leave = () => {
    dispatchEvent(new Event('pagehide'));
    const { screens } = JSON.parse(sessionStorage.getItem('run')!) as wayBack.LeftWay;
    return screens.map(({ ident }) => ident);
  };
  expect(leave()).toEqual(['upload', 'uploader', 'station']);
  size = 4e6;
  expect(leave()).toEqual(['station']);
  sessionStorage.clear();
});

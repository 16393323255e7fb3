import { map, rootScope, type LatLon } from '@kovraCore';
import { Path, type Layer } from '@tessera';
import { get } from 'svelte/store';
import { panesOpenStore } from '../../state/component-broadcast-adapter/index';
import { fitMap } from '../../ui/fit-map/index';
import type { UserFileRecord } from '../../ui/read-user-file/index';
import { OutlinedRenderer } from '../../ui/outlined-renderer/index';
import { createFileLayer, findFileBounds, listShapes } from './createFileLayer';

/** There is one user file on the map at a time, whoever put it there. */
let shown: Layer | undefined;
let shownFile: UserFileRecord | undefined;
const renderer = new OutlinedRenderer();

/** One from this device, or else any. */
export const isUserFileShown = (file?: UserFileRecord): boolean =>
  shown !== undefined && (!file || file === shownFile);

export function removeUserFile(): void {
  shown?.remove();
  shown = shownFile = undefined;
  renderer.removeFrom(map.map);
}

/** Half of a side pane's width: so much of the map goes out of sight once the pane moves in. */
function getHiddenWidth(): number {
  if (rootScope.isMobile || !get(panesOpenStore('rhpane'))) return 0;
  return parseFloat(getComputedStyle(document.body).getPropertyValue('--rhpane-width')) / 2;
}

function show(layer: Layer | undefined, keepView: boolean): LatLon {
  removeUserFile();
  if (layer && !keepView) {
    fitMap(findFileBounds(layer), {
      top: 80,
      bottom: rootScope.isMobileOrTablet ? 210 : 140,
      side: (rootScope.isDesktop ? 190 : 50) + getHiddenWidth(),
      maxZoom: 13,
    });
  }
  // Only now, so that a long track is projected once.
  for (const shape of layer ? listShapes(layer) : [])
    if (shape instanceof Path) shape.options.renderer = renderer;
  shown = layer?.addTo(map.map);
  const { lat, lng } = map.map.getCenter().wrap();
  return { lat, lon: lng };
}

/** Yields the map's centre afterwards. Content that can't be read fails, and leaves the map as it was. */
export function displayUserFile(content: string, type: string, showSpeed = false, keepView = false): LatLon {
  return show(createFileLayer(content, type, showSpeed), keepView);
}

/** The same for a file of the device, which also fails when it holds nothing to show, or metres in place of degrees. */
export function displayReadFile(file: UserFileRecord, showSpeed = false): LatLon {
  const { content, type, fileName } = file;
  const layer = createFileLayer(content, type, showSpeed);
  const bounds = layer && findFileBounds(layer);
  if (!bounds?.isValid() || bounds.getSouth() > 90 || bounds.getNorth() < -90)
    throw new Error(`${fileName} holds no place to show`);
  const centre = show(layer, false);
  shownFile = file;
  return centre;
}

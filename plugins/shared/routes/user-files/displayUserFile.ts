import { map, plugins, rootScope, type LatLon } from '@kovraCore';
import { Path, type Layer } from '@tessera';
import { get, writable } from 'svelte/store';
import { panesOpenStore } from '../../state/component-broadcast-adapter/index';
import { fitMap } from '../../ui/fit-map/index';
import { NewestRun } from '../../state/latest-load/index';
import type { UserFileRecord } from '../../ui/read-user-file/index';
import { OutlinedRenderer } from '../../ui/outlined-renderer/index';
import { createFileLayer, findFileBounds, listShapes } from './createFileLayer';

type UserFile = Pick<UserFileRecord, 'content'> & { type: string; fileName?: string };

/** There is one user file on the map at a time, whoever put it there. */
let shown: Layer | undefined;
let shownFile: UserFile | undefined;
let awaitedFile: UserFile | undefined;
/** Another screen shows the route of the file whose text is so long. */
let coveredLength: number | undefined;
let isSpeedShown = false;
/** Whether the user wants the pictures that somebody else's file has on other servers, which learn of them by that. */
let areForeignPicturesWanted = false;
/** The file on the map has such pictures, and they are left out. */
export const lacksPictures = writable(false);
const displays = new NewestRun();
const placeZoom = 13;
/** A track that could be drawn so much larger is a speck. */
const mostZoomsAway = 4;
const renderer = new OutlinedRenderer();

/** One from this device, or else any; on its way counts too. */
export const isUserFileShown = (file?: UserFileRecord): boolean =>
  file ? file === shownFile || file === awaitedFile : Boolean(shown ?? awaitedFile);

/** It is not on the map while another screen shows its route. */
function leaveMap(): void {
  if (shown) map.map.removeLayer(shown);
  renderer.removeFrom(map.map);
}

function clearMap(): void {
  leaveMap();
  shown = shownFile = undefined;
  lacksPictures.set(false);
}

/** Takes the file off the map, also one that is still on its way. What the user has opened is kept for all that. */
export function removeUserFile(): void {
  displays.cancel();
  awaitedFile = undefined;
  areForeignPicturesWanted = false;
  clearMap();
}

function drawUnlessCovered(): void {
  if (shownFile?.content.length === coveredLength) leaveMap();
  else shown?.addTo(map.map);
}

/** Leaves the line of a file out of the map while another screen shows its route; the file stays opened. */
export function coverUserFile(length?: number): void {
  if (length === coveredLength) return;
  coveredLength = length;
  drawUnlessCovered();
}

/** Half of a side pane's width: so much of the map goes out of sight once the pane moves in. */
function getHiddenWidth(): number {
  if (rootScope.isMobile || !get(panesOpenStore('rhpane'))) return 0;
  return parseFloat(getComputedStyle(document.body).getPropertyValue('--rhpane-width')) / 2;
}

/** Leaves out what lies over the map: on desktops the viewer to the left, and the panel of the map's tools below. */
function bringIntoView(layer: Layer): void {
  const right = (rootScope.isDesktop ? 190 : 50) + getHiddenWidth();
  const viewerWidth = rootScope.isDesktop && plugins.upload.isOpen ? 140 : 0;
  fitMap(findFileBounds(layer), { top: 80, bottom: 210, side: right + viewerWidth, right, placeZoom });
}

/** Moves the map to the file; unless `isAsked`, only where nobody could see it as it is. */
export function lookAtUserFile(isAsked: boolean): void {
  if (!shown) return;
  const bounds = findFileBounds(shown);
  const { map: view } = map;
  const isSeen =
    bounds.isValid() &&
    view.getBounds().intersects(bounds) &&
    Math.min(view.getBoundsZoom(bounds), placeZoom) - view.getZoom() < mostZoomsAway;
  if (isAsked || !isSeen) bringIntoView(shown);
}

function show(file: UserFile, layer: Layer | undefined, keepView: boolean): LatLon {
  clearMap();
  if (layer && !keepView) bringIntoView(layer);
  // Only now, so that a long track is projected once.
  for (const shape of layer ? listShapes(layer) : [])
    if (shape instanceof Path) shape.options.renderer = renderer;
  shown = layer;
  shownFile = file;
  drawUnlessCovered();
  const { lat, lng } = map.map.getCenter().wrap();
  return { lat, lon: lng };
}

/** Positions may be missing, or be the metres of a projection. */
function hasPlace(layer: Layer | undefined): boolean {
  const bounds = layer && findFileBounds(layer);
  return Boolean(bounds?.isValid() && bounds.getSouth() <= 90 && bounds.getNorth() >= -90);
}

async function display(file: UserFile, showSpeed: boolean, keepView: boolean): Promise<LatLon | undefined> {
  const signal = displays.start();
  awaitedFile = file;
  try {
    let isLacking = false;
    const mayLoadPicture = () => {
      const isWanted = areForeignPicturesWanted || file.fileName !== undefined;
      isLacking ||= !isWanted;
      return isWanted;
    };
    const layer = await createFileLayer(file.content, file.type, { showSpeed, signal, mayLoadPicture });
    // A long track takes its time on the map, too; the page answers in between.
    await new Promise((resolve) => setTimeout(resolve));
    if (signal.aborted) return undefined;
    if (file.fileName && !hasPlace(layer)) throw new Error(`${file.fileName} holds no place to show`);
    const centre = show(file, layer, keepView);
    isSpeedShown = showSpeed;
    lacksPictures.set(isLacking);
    return centre;
  } catch (error) {
    if (signal.aborted) return undefined;
    throw error;
  } finally {
    if (!signal.aborted) awaitedFile = undefined;
  }
}

/**
 * Yields the map's centre afterwards, or nothing when another file or none was asked for meanwhile. Content that can't
 * be read fails, and leaves the map as it was.
 */
export const displayUserFile = (
  content: string,
  type: string,
  showSpeed = false,
  keepView = false,
): Promise<LatLon | undefined> => display({ content, type }, showSpeed, keepView);

/** The same for a file of the device, which also fails when it holds nothing to show. */
export const displayReadFile = (
  file: UserFileRecord,
  showSpeed = false,
  keepView = false,
): Promise<LatLon | undefined> => display(file, showSpeed, keepView);

/** For the file on the map, and its later copies. */
export async function showForeignPictures(): Promise<void> {
  areForeignPicturesWanted = true;
  if (shownFile) await display(shownFile, isSpeedShown, true);
}

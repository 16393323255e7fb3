/*
 * Builds, resizes, copies and removes an invisible map that serves to draw still pictures. A
 * `PreviewMap` pairs the map with the element that holds it, and the other functions take that
 * pair, so both are made and removed together. The base map is added once the engine has loaded,
 * and `takeSnapshot` then turns the drawn state into plain elements that no longer depend on the
 * map.
 */
import { baseMap } from '@kovraCore';
import { TesseraMap, TileLayer } from '@tessera';

export interface PreviewMap {
  map: TesseraMap;
  container: HTMLElement;
}

const coverParent = 'position: absolute; inset: 0; width: 100%; height: 100%';

/** A map that nobody sees. It must be laid out to draw, so it is transparent in place of hidden. */
export function createPreviewMap(width: number, height: number): PreviewMap {
  const container = document.createElement('div');
  container.style.cssText = `position: fixed; top: 0; left: 0; z-index: -1; width: ${width}px; height: ${height}px; opacity: 0; pointer-events: none`;
  container.inert = true;
  container.setAttribute('aria-hidden', 'true');
  document.body.append(container);
  try {
    const options = { attributionControl: false, zoomControl: false, maxZoom: 16, fadeDuration: 0 };
    return { container, map: new TesseraMap(container, options) };
  } catch (error) {
    // A failed constructor returns no pair, so nobody else could remove the element that is
    // already in the page.
    container.remove();
    throw error;
  }
}

export function addBaseMap({ map }: PreviewMap): void {
  const paint = { 'raster-fade-duration': 0 };
  map.addLayer(new TileLayer(baseMap.mapTilesRecord().vavudi, { tileSize: 128, layerBucketId: 0, paint }));
}

export function resizePreviewMap({ map, container }: PreviewMap, width: number, height: number): void {
  if (container.clientWidth === width && container.clientHeight === height) return;
  Object.assign(container.style, { width: `${width}px`, height: `${height}px` });
  map.engineMap.resize();
}

export function removePreviewMap({ map, container }: PreviewMap): void {
  map.remove();
  container.remove();
}

/** Only while the engine tells `render`: afterwards its picture is gone. */
export function takeSnapshot({ map, container }: PreviewMap): HTMLElement {
  // The canvas is measured in device pixels: at a ratio of 2, a map 60 px wide gives a picture 120
  // px wide, which the styles below fit to the parent again.
  const source = map.engineMap.getCanvas();
  const canvas = Object.assign(document.createElement('canvas'), {
    width: source.width,
    height: source.height,
  });
  const context = canvas.getContext('2d');
  if (!context) throw new Error('2D canvas context unavailable');
  context.drawImage(source, 0, 0);

  const picture = Object.assign(new Image(), {
    src: canvas.toDataURL('image/png'),
    alt: '',
    draggable: false,
  });
  picture.style.cssText = 'display: block; width: 100%; height: 100%';
  const snapshot = document.createElement('div');
  snapshot.style.cssText =
    'position: relative; isolation: isolate; overflow: hidden; width: 100%; height: 100%';
  snapshot.append(picture);

  // Lines and markers are elements over the engine's picture.
  const overlay = container.querySelector('.tessera-container')?.cloneNode(true) as HTMLElement | undefined;
  if (overlay) {
    // A cloned canvas comes out blank, and the tiles are already in the picture.
    for (const element of overlay.querySelectorAll('.tessera-tile-pane, canvas')) element.remove();
    overlay.style.cssText = `${coverParent}; background: transparent; pointer-events: none`;
    snapshot.append(overlay);
  }
  return snapshot;
}

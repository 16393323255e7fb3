import { trans } from '@kovraCore';
import {
  GeoJSON,
  GPX,
  isLatLngArrayFlat,
  KML,
  LatLng,
  LatLngBounds,
  LayerGroup,
  Marker,
  parseLongGeoJSON,
  parseLongXML,
  Polygon,
  Polyline,
  Popup,
  type Layer,
  type LatLngs,
} from '@tessera';
import { toOutsideAddress } from './toOutsideAddress';

/** One that the file itself holds. */
const isOwnPicture = /^data:image\//i;
/** For files without a style of their own. */
const look = { color: '#fff', weight: 3 };

interface LayerOptions {
  showSpeed?: boolean;
  signal?: AbortSignal;
  /** Decides about the address of a picture on another server; all may be loaded without it. */
  mayLoadPicture?: (address: string) => boolean;
}

async function createXmlLayer(
  content: string,
  type: 'gpx' | 'kml',
  { showSpeed, signal, mayLoadPicture = () => true }: LayerOptions,
): Promise<Layer> {
  const xml = await parseLongXML(content, type.toUpperCase(), signal);
  const root = xml.documentElement.localName;
  if (root === 'gpx') {
    const layer = new GPX();
    if (showSpeed) layer.speedSplitEnable({ maxSpeed: 100, chunks: 1000 });
    return layer.addGPX(xml, look).setStyle({ weight: look.weight });
  }
  if (root !== 'kml') throw new Error(`Unexpected root node name: ${root}`);
  for (const href of xml.getElementsByTagNameNS('*', 'href')) {
    const address = (href.textContent ?? '').trim();
    if (isOwnPicture.test(address)) continue;
    // A secure page loads no pictures over plain connections.
    const secure = toOutsideAddress(address)?.replace(/^http:/, 'https:');
    const picture = toOutsideAddress(secure ?? '');
    href.textContent = picture && mayLoadPicture(picture) ? picture : '';
  }
  return new KML(xml);
}

export function listShapes(layer: Layer): Layer[] {
  return layer instanceof LayerGroup ? layer.getLayers().flatMap(listShapes) : [layer];
}

const shiftTowards = (goal: number, lng: number) => 360 * Math.round((goal - lng) / 360);

const mapLines = (lists: LatLngs, change: (line: LatLng[]) => LatLng[]): LatLngs =>
  isLatLngArrayFlat(lists)
    ? change(lists as LatLng[])
    : ((lists as LatLngs[]).map((list) => mapLines(list, change)) as LatLngs);

/** A step across the 180th meridian would be drawn around the Earth. From edge to edge of the map it is meant so. */
function runOnAcrossAntimeridian(line: LatLng[]): LatLng[] {
  let shift = 0;
  return line.map((point, index) => {
    const before = line[index - 1]?.lng ?? point.lng;
    if (Math.abs(before - point.lng) < 360) shift += shiftTowards(before, point.lng);
    return shift ? new LatLng(point.lat, point.lng + shift) : point;
  });
}

/** Brings the parts of a shape to the side of the 180th meridian where the first one is. */
function joinParts(lists: LatLngs): LatLngs {
  let middle: number | undefined;
  return mapLines(lists, (line) => {
    if (!line.length) return line;
    const { lng } = new LatLngBounds(line).getCenter();
    const shift = shiftTowards((middle ??= lng), lng);
    return shift ? line.map((point) => new LatLng(point.lat, point.lng + shift)) : line;
  });
}

function isWide(shape: Polyline): boolean {
  const bounds = shape.getBounds();
  return bounds.isValid() && bounds.getEast() - bounds.getWest() > 180;
}

/** A shape stands on one copy of the world, so what is left apart would never be seen together. */
function closeAtAntimeridian(shape: Polyline): void {
  if (!isWide(shape)) return;
  if (!(shape instanceof Polygon)) shape.setLatLngs(mapLines(shape.getLatLngs(), runOnAcrossAntimeridian));
  const apart = shape.getLatLngs();
  shape.setLatLngs(joinParts(apart));
  // The shape does reach around the Earth.
  if (isWide(shape)) shape.setLatLngs(apart);
}

/** Nothing for a type that is unknown; fails where the content is not of its type. */
export async function createFileLayer(
  content: string,
  type: string,
  options: LayerOptions = {},
): Promise<Layer | undefined> {
  if (type !== 'geojson' && type !== 'gpx' && type !== 'kml') return undefined;
  const layer =
    type === 'geojson'
      ? new GeoJSON(await parseLongGeoJSON(content, options.signal), look)
      : await createXmlLayer(content, type, options);
  for (const shape of listShapes(layer)) {
    if (shape instanceof Polyline) closeAtAntimeridian(shape);
    const popup = shape.getPopup();
    if (popup instanceof Popup) popup.options.closeButtonLabel = trans.t.CLOSE;
  }
  return layer;
}

/** The area of all shapes, each taken on the side of the 180th meridian where the first one is. */
export function findFileBounds(layer: Layer): LatLngBounds {
  const all = new LatLngBounds();
  let middle: number | undefined;
  for (const shape of listShapes(layer)) {
    const bounds =
      shape instanceof Marker
        ? new LatLngBounds().extend(shape.getLatLng())
        : (shape as { getBounds?: () => LatLngBounds }).getBounds?.();
    if (!bounds?.isValid()) continue;
    const { lng } = bounds.getCenter();
    const shift = shiftTowards((middle ??= lng), lng);
    all
      .extend([bounds.getSouth(), bounds.getWest() + shift])
      .extend([bounds.getNorth(), bounds.getEast() + shift]);
  }
  return all;
}

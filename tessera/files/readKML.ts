/*
 * Builds map layers from a parsed KML document. Shared styles are read first, then the containers
 * are walked from the root down. A placemark's geometries are found by element name, take its
 * style and are joined into one layer before the popup is bound. Coordinates come from an
 * element's text, or from the positions kept beside the document if the text was condensed. What
 * lacks usable positions yields no layer and drops out.
 */
import { LatLng } from '../geometry/LatLng';
import { Marker } from '../markers/Marker';
import { FeatureGroup } from '../overlays/FeatureGroup';
import { RotatedImageOverlay } from '../overlays/RotatedImageOverlay';
import { escapeHTML } from '../base/text';
import { Polygon } from '../vectors/Polygon';
import { Polyline } from '../vectors/Polyline';
import { bindPopupToMembers } from './bindPopupToMembers';
import { createDefaultKMLIcon } from './KMLIcon';
import { readColor, readPlacemarkStyle, readStyles, type KMLStyle, type Styles } from './readKMLStyles';
import { readCoordinateText, readPair } from './readCoordinateText';
import { findChildren, findElement, findElements, getText, mapCondensed, readDescription } from './readXML';
import type { FacadeLayer } from '../base/FacadeLayer';

/**
 * KML text puts the longitude first, the positions kept beside the document the latitude.
 */
const toLatLng = ([lng, lat]: readonly [number, number]) => new LatLng(lat, lng);
const toCondensedLatLng = (lat: number, lng: number) => new LatLng(lat, lng);

/**
 * mapCondensed gives undefined for an element that stands for no range, and only then is the
 * element's own text parsed.
 */
export function readCoordinates(element: Element | undefined): LatLng[] {
  if (!element) return [];
  return mapCondensed(element, toCondensedLatLng) ?? readCoordinateText(getText(element)).map(toLatLng);
}

/**
 * No layers give undefined and a single one is returned as it is, so a group has at least two
 * members.
 */
function joinLayers(layers: FacadeLayer[]): FacadeLayer | undefined {
  return layers.length > 1 ? new FeatureGroup(layers) : layers[0];
}

function readPolygon(element: Element, style: KMLStyle): FacadeLayer[] {
  const readRings = (boundary: string) =>
    findElements(element, boundary).flatMap((ring) =>
      findElements(ring, 'coordinates')
        .map(readCoordinates)
        .filter((points) => points.length),
    );
  const outer = readRings('outerBoundaryIs');
  if (!outer.length) return [];
  // The outer ring must come first, with its holes after it. With several outer rings the inner
  // ones are not read.
  return [new Polygon(outer.length === 1 ? [...outer, ...readRings('innerBoundaryIs')] : outer, style)];
}

function readPoint(element: Element, style: KMLStyle): FacadeLayer[] {
  const [position] = readCoordinates(findElement(element, 'coordinates'));
  return position ? [new Marker(position, { icon: style.icon ?? createDefaultKMLIcon() })] : [];
}

function readTrack(element: Element, style: KMLStyle): FacadeLayer[] {
  // One element may give many positions: condensed="0 3" stands for the first three of the
  // document. An ordinary "8.5 47.1 400" gives one, without its height, and an unreadable one
  // gives none.
  const points = findElements(element, 'coord').flatMap(
    (coord) => mapCondensed(coord, toCondensedLatLng) ?? readPair(getText(coord).split(/\s+/)).map(toLatLng),
  );
  return points.length ? [new Polyline(points, style)] : [];
}

function readLine(element: Element, style: KMLStyle): FacadeLayer[] {
  const points = readCoordinates(findElement(element, 'coordinates'));
  return points.length ? [new Polyline(points, style)] : [];
}

const geometryReaders = { LineString: readLine, Polygon: readPolygon, Point: readPoint, Track: readTrack };

function readPlacemark(element: Element, styles: Styles): FacadeLayer | undefined {
  const style = readPlacemarkStyle(element, styles);
  // The search goes to any depth, so geometries in nested collections are found too. Once there is
  // a MultiGeometry, only what stands inside the first one counts.
  const source = findElement(element, 'MultiGeometry') ?? findElement(element, 'MultiTrack') ?? element;
  const layers = Object.entries(geometryReaders).flatMap(([name, read]) =>
    findElements(source, name).flatMap((geometry) => read(geometry, style)),
  );
  const layer = joinLayers(layers);
  const { name, description } = readDescription(element, 'description');
  // A description without a name gets no popup.
  if (layer && name) {
    const content = `<h2>${escapeHTML(name)}</h2>${escapeHTML(description)}`;
    bindPopupToMembers(layer, content, { className: 'kml-popup', maxHeight: 300 });
  }
  return layer;
}

function readGroundOverlay(element: Element): FacadeLayer | undefined {
  const box = findElement(element, 'LatLonBox');
  const readEdge = (name: string) => parseFloat(getText(box && findElement(box, name)));
  const [south, west, north, east] = ['south', 'west', 'north', 'east'].map(readEdge) as [
    number,
    number,
    number,
    number,
  ];
  // A missing box or edge reads as NaN. Zero is a valid edge, so a test for truth would lose
  // pictures at the equator.
  if (![south, west, north, east].every(Number.isFinite)) return undefined;
  const [icon] = findChildren(element, 'Icon');
  const url = getText(icon ? findElement(icon, 'href') : findChildren(element, 'href')[0]);
  if (!url) return undefined;
  const color = readColor(getText(findChildren(element, 'color')[0]));
  return new RotatedImageOverlay(
    url,
    [
      [south, west],
      // A box across the 180th meridian may have its east in the west of the map.
      [north, east < west ? east + 360 : east],
    ],
    // KML turns pictures counterclockwise.
    {
      angle: -(readEdge('rotation') || 0),
      referrerPolicy: 'no-referrer',
      ...(color && { opacity: color.opacity }),
    },
  );
}

/** What stands in a folder or document itself, and not in a folder of it. */
function findContents(container: Element) {
  const contents: Record<string, Element[]> = { Folder: [], Placemark: [], GroundOverlay: [] };
  const walker = document.createTreeWalker(container, NodeFilter.SHOW_ELEMENT, (node) => {
    const list = contents[(node as Element).localName];
    list?.push(node as Element);
    // Rejecting passes over the whole subtree, so a folder's placemarks are left to the call for
    // that folder. Skipping goes on to the children, so the contents of a nested Document count as
    // the container's own.
    return list ? NodeFilter.FILTER_REJECT : NodeFilter.FILTER_SKIP;
  });
  // The filter accepts nothing, so that one step walks through it all.
  walker.nextNode();
  return contents as Record<'Folder' | 'Placemark' | 'GroundOverlay', Element[]>;
}

/** Folders nested deeper are taken apart: thousands of groups in one another would exhaust the stack. */
const maxFolderDepth = 50;

function readContainer(container: Element, styles: Styles, depth = 0): FacadeLayer[] {
  // At the limit all placemarks and pictures below are collected at any depth and no folder is
  // entered, which ends the recursion without losing any of them.
  const isDeep = depth >= maxFolderDepth;
  const { Folder, Placemark, GroundOverlay } = isDeep
    ? {
        Folder: [],
        Placemark: findElements(container, 'Placemark'),
        GroundOverlay: findElements(container, 'GroundOverlay'),
      }
    : findContents(container);
  // Folders come first, then placemarks, then pictures, whatever their order in the file. An empty
  // folder gives undefined and is filtered out.
  return [
    ...Folder.map((folder) => joinLayers(readContainer(folder, styles, depth + 1))),
    ...Placemark.map((placemark) => readPlacemark(placemark, styles)),
    ...GroundOverlay.map(readGroundOverlay),
  ].filter((layer) => layer !== undefined);
}

/** The layers at the top of a KML document: its folders, placemarks and pictures. */
export function readKML(xml: Document): FacadeLayer[] {
  return readContainer(xml.documentElement, readStyles(xml));
}

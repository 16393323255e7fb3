import { KMLIcon } from './KMLIcon';
import { findChildren, findElement, findElements, getText } from './readXML';
import type { MarkerOptions } from '../markers/Marker';
import type { PolylineOptions } from '../vectors/Polyline';

/** Options for the lines, areas and markers of one style. */
export type KMLStyle = Partial<PolylineOptions> & Partial<Pick<MarkerOptions, 'icon'>> & { id?: string };

/** KML writes colours as opacity, blue, green and red. */
export function readColor(text: string): { color: string; opacity: number } | undefined {
  const [, alpha, blue, green, red] = /^#?(..)(..)(..)(..)/.exec(text) ?? [];
  const opacity = parseInt(alpha ?? '', 16) / 255;
  if (Number.isNaN(opacity) || !/^[\da-f]{6}$/i.test(`${red}${green}${blue}`)) return undefined;
  return { color: `#${red}${green}${blue}`, opacity };
}

function readIcon(style: Element): KMLIcon | undefined {
  const iconUrl = getText(findElement(findElement(style, 'Icon') ?? style, 'href'));
  if (!iconUrl) return undefined;
  const hotSpot = findElement(style, 'hotSpot');
  const readAnchor = (name: string) => parseFloat(hotSpot?.getAttribute(name) ?? '') || undefined;
  return new KMLIcon({
    iconUrl,
    anchorRef: hotSpot ? { x: readAnchor('x') ?? 0, y: readAnchor('y') ?? 0 } : {},
    anchorType: { x: hotSpot?.getAttribute('xunits'), y: hotSpot?.getAttribute('yunits') },
  });
}

/** Reads the first line, area and icon style inside a style or placemark. */
function readStyle(element: Element): KMLStyle {
  const style: KMLStyle = {};
  const line = findElement(element, 'LineStyle');
  if (line) {
    Object.assign(style, readColor(getText(findElement(line, 'color'))));
    const weight = parseFloat(getText(findElement(line, 'width')));
    if (weight >= 0) style.weight = weight;
  }
  const area = findElement(element, 'PolyStyle');
  const fill = area && readColor(getText(findElement(area, 'color')));
  if (fill) {
    style.fillColor = fill.color;
    if (fill.opacity) style.fillOpacity = fill.opacity;
  }
  const iconStyle = findElement(element, 'IconStyle');
  const icon = iconStyle && readIcon(iconStyle);
  if (icon) style.icon = icon;
  const id = element.getAttribute('id');
  if (id) style.id = id;
  return style;
}

export type Styles = ReadonlyMap<string, KMLStyle>;

/** A map of styles has one more for shapes under the pointer, which may stand first. */
function readNormalStyle(styleMap: Element, styles: Styles): KMLStyle | undefined {
  const pair = findChildren(styleMap, 'Pair').find((pair) => getText(findElement(pair, 'key')) === 'normal');
  const own = pair && findElement(pair, 'Style');
  return own ? readStyle(own) : pair && styles.get(getText(findElement(pair, 'styleUrl')));
}

/** The styles of a document by the addresses under which its placemarks name them. */
export function readStyles(xml: Document): Styles {
  const styles = new Map<string, KMLStyle>();
  for (const element of findElements(xml, 'Style')) {
    const style = readStyle(element);
    if (style.id) styles.set(`#${style.id}`, style);
  }
  for (const styleMap of findElements(xml, 'StyleMap')) {
    const style = readNormalStyle(styleMap, styles);
    if (style) styles.set(`#${styleMap.getAttribute('id')}`, style);
  }
  return styles;
}

/** A placemark's style: the shared ones that it names, and its own over them. */
export function readPlacemarkStyle(placemark: Element, styles: Styles): KMLStyle {
  return Object.assign(
    {},
    ...findChildren(placemark, 'styleUrl').map((url) => styles.get(getText(url))),
    ...findChildren(placemark, 'StyleMap').map((styleMap) => readNormalStyle(styleMap, styles)),
    ...findChildren(placemark, 'Style').map(readStyle),
  );
}

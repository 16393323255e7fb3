/*
 * Turns the waypoints of a route into the text of a GPX or KML file and hands that to
 * `share.saveFile`. `exportRoute` makes the file name first, since the same name also goes into
 * the document as its title, then lets the writer of the chosen kind build the text. Both writers
 * keep the order of the points.
 */
import { servers, share, utils } from '@kovraCore';

/**
 * The keys serve as file extensions, too.
 */
export const routeFileTypes = {
  gpx: 'application/gpx+xml',
  kml: 'application/vnd.google-earth.kml+xml',
};

export type RouteFileKind = keyof typeof routeFileTypes;

type Points = readonly { lat: number; lng: number }[];

const declaration = '<?xml version="1.0" encoding="utf-8"?>';
const gpxNamespace = 'http://www.topografix.com/GPX/1/1';
/**
 * KML writes opacity first, then blue, green and red, so the last pair is the red one.
 */
const kmlRed = 'b20000ff';

/** The formats know no exponents, in which numbers below a millionth would be written. */
const writeDegrees = (value: number) => (Math.abs(value) < 1e-6 ? '0' : String(value));

/**
 * The name goes into the markup as it is, so it must hold no `<` or `&`; the one from
 * `exportRoute` has neither.
 */
function writeGpx(name: string, points: Points): string {
  const writePoint = ({ lat, lng }: Points[number], index: number) => `
    <rtept lat="${writeDegrees(lat)}" lon="${writeDegrees(lng)}">
      <name>${index + 1}</name>
    </rtept>`;
  return `${declaration}
<gpx creator="Kovra" version="1.1" xmlns="${gpxNamespace}" xmlns:xsi="http://www.w3.org/2001/XMLSchema-instance" xsi:schemaLocation="${gpxNamespace} ${gpxNamespace}/gpx.xsd">
  <rte>
    <name>${name}</name>${points.map(writePoint).join('')}
  </rte>
</gpx>
`;
}

function writeKml(name: string, points: Points): string {
  const writeIconStyle = (id: string, shape: string) => `<Style id="${id}">
      <IconStyle>
        <color>${kmlRed}</color>
        <Icon>
          <href>${utils.sanitizeHTML(servers.webSite)}/mapfiles/kml/shapes/placemark_${shape}.png</href>
        </Icon>
      </IconStyle>
    </Style>`;
  // KML wants the longitude first, the reverse of the usual order, and then the height: latitude
  // 47 and longitude 8 give `8,47,0`.
  const coordinates = points.map(({ lat, lng }) => `${writeDegrees(lng)},${writeDegrees(lat)},0`);
  return `${declaration}
<kml xmlns="http://www.opengis.net/kml/2.2">
  <Document>
    <name>${name}</name>
    <open>1</open>
    <Style id="path">
      <LineStyle>
        <color>${kmlRed}</color>
        <width>6</width>
      </LineStyle>
    </Style>
    ${writeIconStyle('routepoint', 'square')}
    ${writeIconStyle('waypoint', 'circle')}
    <Folder>
      <name>Route</name>
      <visibility>1</visibility>
      <open>1</open>
      <Placemark>
        <name>${name}</name>
        <styleUrl>#path</styleUrl>
        <LineString>
          <tessellate>1</tessellate>
          <altitudeMode>clampToGround</altitudeMode>
          <coordinates>${coordinates.join('\n')}</coordinates>
        </LineString>
      </Placemark>
    </Folder>
  </Document>
</kml>
`;
}

/** Hands the route to the user as a file, named after the present time. */
export function exportRoute(
  kind: RouteFileKind,
  waypoints: readonly { point: Points[number] }[],
): Promise<void> {
  // Colons are not allowed in file names on some systems, so 10:20:30 becomes 102030, and hyphens
  // replace the spaces. The time is UTC, not the user's own.
  const fileName = `track-${new Date().toUTCString().replace(/[:,]/g, '').replaceAll(' ', '-')}.${kind}`;
  const points = waypoints.map(({ point }) => point);
  // Whatever is not `gpx` is written as KML, so a further kind in `routeFileTypes` needs a branch
  // here.
  const text = (kind === 'gpx' ? writeGpx : writeKml)(`Kovra ${fileName}`, points);
  return share.saveFile(text, routeFileTypes[kind], fileName);
}

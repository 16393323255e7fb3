/*
 * Checks in a real browser how GPX, KML and GeoJSON texts become shapes on a map, and how damaged
 * texts are refused. Every test gets a fresh map in the shared variable `map`, on which the
 * helpers put their layers. A typical test writes a small file as text, shows it, flattens the
 * layer with `listShapes` and looks at positions, options or the popup that a click opens. The
 * tests of long files read one text twice, condensed and as a whole, and demand equal results. The
 * last group looks at error messages and at very deep nesting.
 */
import { afterEach, beforeEach, describe, expect, test } from 'vitest';
import {
  GeoJSON,
  GPX,
  KML,
  LayerGroup,
  Marker,
  parseLongGeoJSON,
  parseLongXML,
  parseXML,
  type Polygon,
  Polyline,
  type Layer,
  type Popup,
  type RotatedImageOverlay,
  type TesseraMap,
} from '../index';
import { showTestMap } from '../testMap';
import runningTrack from './fixtures/run.gpx?raw';
import { getSpeedHue } from './speedColours';

/**
 * Filled again before each test, so the helpers below that read it work inside a test but not
 * while the tests are being declared.
 */
let map: TesseraMap;
beforeEach(() => (map = showTestMap()));
// `openPopup` searches the whole document, so a map left behind could hand its popup or markers to
// the next test.
afterEach(() => map.remove());

/** The shapes at the bottom of all groups. */
function listShapes(layer: Layer): Layer[] {
  // A group gives way to its members, at any depth, and an empty group adds nothing. A layer that
  // is no group comes back as a list of itself, so an empty result means that nothing was drawn.
  return layer instanceof LayerGroup ? layer.getLayers().flatMap(listShapes) : [layer];
}

/**
 * Simulates a click at the centre of the map, then takes the first popup content in the document.
 * It throws when there is none, so a shape without a popup fails loudly instead of giving an empty
 * text.
 */
function openPopup(layer: Layer): HTMLElement {
  layer.fire('click', { latlng: map.getCenter() });
  const content = document.querySelector<HTMLElement>('.tessera-popup-content');
  if (!content) throw new Error('no popup is open');
  return content;
}

/**
 * The content needs no root element of its own. GPX makes its shapes when `parse` is called, so
 * options have to be set before that.
 */
const showGPX = (content: string, options = {}) =>
  new GPX(parseXML(`<gpx>${content}</gpx>`), options).addTo(map).parse();
/**
 * Needs no call of `parse`, since KML reads a document in its constructor. The root declares the
 * prefix gx, without which the parser would refuse `gx:Track` in the tests below.
 */
const showKML = (content: string) =>
  new KML(parseXML(`<kml xmlns:gx="gx"><Document>${content}</Document></kml>`)).addTo(map);

/** Points one after the other to the east, 1112 m apart at the equator. */
const listTrackPoints = (count: number, getTime = (_index: number): string | undefined => undefined) =>
  Array.from({ length: count }, (_, index) => {
    // Without a time the point gets no time element at all, which is how the tests make tracks
    // that have no speed.
    const time = getTime(index);
    return `<trkpt lat="0" lon="${index / 100}">${time ? `<time>${time}</time>` : ''}</trkpt>`;
  }).join('');

describe('GPX', () => {
  test('shows a track that a watch has recorded', () => {
    const layer = new GPX(parseXML(runningTrack)).addTo(map).parse();
    const [line] = listShapes(layer) as [Polyline];
    // The number of points in the recorded file; a changed fixture needs a new number here.
    expect(line.getLatLngs()).toHaveLength(388);
    expect(layer.getBounds().contains([51.3767, 0.7313])).toBe(true);
    map.fitBounds(layer.getBounds());
    // `textContent` joins the paragraphs of the popup without a blank, so the name and the length
    // stand directly side by side.
    expect(openPopup(line).textContent).toMatch(/^RUNNING2\d\.\d km$/);
  });

  // The two lengths lie on either side of the change of unit: 1500 m is still told in metres, 2500
  // m already in kilometres with one decimal.
  test.each([
    { metres: 1500, text: '1500 m' },
    { metres: 2500, text: '2.5 km' },
  ])('a nameless track of $metres m tells its length', ({ metres, text }) => {
    // Length divided by the Earth radius gives the angle in radians, then it is turned into
    // degrees: 1500 m become about 0.0135 degrees along the equator. The radius must be the one
    // that the map measures with, or the rounded text would differ.
    const lon = (metres / 6371000 / Math.PI) * 180;
    const layer = showGPX(
      `<trk><trkseg><trkpt lat="0" lon="0"/><trkpt lat="0" lon="${lon}"/></trkseg></trk>`,
    );
    expect(openPopup(listShapes(layer)[0]!).innerHTML).toBe(`<p>${text}</p>`);
  });

  test('reads routes, tracks and waypoints with their names, and skips points without a place', () => {
    // Three of the four waypoints lack a usable place: one has no longitude, one has a letter, and
    // one writes its decimals with a comma. The last track is empty and must not leave a shape
    // either.
    const layer = showGPX(`
      <wpt lat="1" lon="2"><name>Hut</name><desc>Open in summer</desc></wpt>
      <wpt lat="1"><name>Nowhere</name></wpt>
      <wpt lat="x" lon="2"/>
      <wpt lat="46,5" lon="2"/>
      <rte><name>Way</name><rtept lat="0" lon="0"/><rtept lat="0" lon="1"/></rte>
      <trk><name>Walk</name><trkseg>${listTrackPoints(3)}<trkpt lat="NaN" lon="5"/></trkseg></trk>
      <trk><trkseg></trkseg></trk>`);
    // Routes come first, then tracks, then waypoints, although the file begins with the waypoints.
    const [route, track, hut, ...others] = listShapes(layer);
    expect(others).toEqual([]);
    // The fourth point has the latitude NaN and is dropped, while the rest of the track stays.
    expect((track as Polyline).getLatLngs()).toHaveLength(3);
    expect((hut as Marker).getLatLng()).toMatchObject({ lat: 1, lng: 2 });
    // One degree at the equator is 111.2 km. The walk has two steps of 1112 m, which makes 2224 m
    // and is shown as 2.2 km.
    expect([route, track, hut].map((shape) => openPopup(shape!).textContent)).toEqual([
      'Way111.2 km',
      'Walk2.2 km',
      'HutOpen in summer',
    ]);
    // Even with `display_wpt` set to false the waypoint is expected as one shape.
    expect(listShapes(showGPX('<wpt lat="1" lon="2"/>', { display_wpt: false }))).toHaveLength(1);
  });

  test('markup and links of a foreign file run nothing', () => {
    // CDATA hands the tag over as plain text. If the popup inserted it as HTML, the broken picture
    // would run its handler and set a property on the window.
    const attack = '<![CDATA[<img src=x onerror="window.attacked=true">]]>';
    const layer = showGPX(`
      <wpt lat="1" lon="2"><name>${attack}</name><desc>${attack}</desc><link href="javascript:alert(1)"/></wpt>
      <wpt lat="1" lon="2"><name>a</name><link href="https://example.org/?a=&quot;b"/></wpt>`);
    const [bad, good] = listShapes(layer);
    const content = openPopup(bad!);
    // Neither the picture nor the link with a javascript address may become an element; the next
    // check makes sure that the text itself is still shown.
    expect(content.querySelector('img, a')).toBeNull();
    expect(content.textContent).toContain('<img src=x');
    const link = openPopup(good!).querySelector('a');
    // The XML parser turns the entity into a real quotation mark, and the browser writes it as %22
    // in the address. The quotation mark thus stays inside the address instead of ending the
    // attribute.
    expect(link?.href).toBe('https://example.org/?a=%22b');
    expect(link?.rel).toBe('noopener noreferrer');
    expect(window).not.toHaveProperty('attacked');
  });

  test('colours a track by speed, from the place where each piece begins', () => {
    // One point a minute, with line breaks and blanks around each time, so the reader has to cope
    // with untrimmed texts.
    const minutes = (index: number) => `\n  ${new Date(index * 60_000).toISOString()}\n`;
    const track = `<gpx><trk><trkseg>${listTrackPoints(10, minutes)}</trkseg></trk></gpx>`;
    // Some programs give every element a prefix, and every text lines of its own.
    const gpx = new GPX(parseXML(track.replace(/<\/?/g, '$&a:').replace('gpx', 'gpx xmlns:a="b"')));
    // The splitting has to be switched on before `parse`, which makes the pieces.
    const shapes = listShapes(gpx.speedSplitEnable({ maxSpeed: 100, chunks: 1000 }).addTo(map).parse());
    expect(shapes).toHaveLength(4);
    // 1112 m a minute, in the short last piece too.
    for (const shape of shapes)
      expect(openPopup(shape).textContent).toMatch(/^Dist: \d+m; Speed: 66\.72 km\/h$/);
    // 1112 m a minute are 66.72 km/h, and with a highest speed of 100 that is the fraction 0.6672.
    expect((shapes[0] as Polyline).options.color).toBe(getSpeedHue(0.6672));
  });

  test('pieces without times tell no speed', () => {
    const gpx = new GPX(parseXML(`<gpx><trk><trkseg>${listTrackPoints(4)}</trkseg></trk></gpx>`));
    const [first] = listShapes(gpx.speedSplitEnable().addTo(map).parse());
    // Two steps of 1112 m. Without times the popup leaves out the speed instead of showing zero or
    // NaN, and the line keeps the default colour.
    expect(openPopup(first!).textContent).toBe('Dist: 2224m');
    expect((first as Polyline).options.color).toBe(Polyline.defaultOptions.color);
  });

  // The hue is the fraction times 180 degrees: a third gives 60, which is yellow, and a half gives
  // 90. Fractions below 0 count as 0, and NaN takes the colour of the highest speed.
  test.each([
    [-1, '#FF0000'],
    [0, '#FF0000'],
    [1 / 3, '#FFFF00'],
    [0.5, '#80FF00'],
    [1, '#00FFFF'],
    [NaN, '#00FFFF'],
  ])('the hue of %d of the highest speed is %s', (fraction, hue) => {
    expect(getSpeedHue(fraction)).toBe(hue);
  });

  test('loads a file from its address; a missing one leaves the layer empty', async () => {
    const url = URL.createObjectURL(new Blob([runningTrack]));
    const layer = new GPX(url).addTo(map);
    // The file arrives after this code has run, so a listener that is added after `addTo` still
    // hears the event.
    await new Promise((resolve) => layer.on('loaded', resolve));
    expect(listShapes(layer)).toHaveLength(1);
    // A revoked address can't be loaded any more, which makes it the missing file of the second
    // half.
    URL.revokeObjectURL(url);
    const missing = new GPX();
    // The promise must resolve although the load fails, and the callback must not run.
    await missing.loadXML(url, () => expect.unreachable());
    expect(listShapes(missing)).toEqual([]);
  });
});

describe('KML', () => {
  // Three good positions, longitude first, the second with a height. The word between them must be
  // skipped without breaking the line.
  const line = '<LineString><coordinates>14,50 15,51,300 junk 16,52</coordinates></LineString>';
  const point = '<Point><coordinates> 14.5,50.1,300 </coordinates></Point>';
  // The ring is closed, its last position repeating the first. The offset moves its western edge,
  // so that the rings of one area differ.
  const ring = (side: string, offset: number) =>
    `<${side}><LinearRing><coordinates>${offset},0 ${offset},9 9,9 9,0 ${offset},0</coordinates></LinearRing></${side}>`;

  test('shows folders, placemarks and pictures once each', () => {
    const layer = showKML(`
      <Folder><Placemark>${line}</Placemark>
        <Folder><Placemark>${point}</Placemark><Placemark>${point}</Placemark>
          <GroundOverlay><Icon><href>data:,</href></Icon>
            <LatLonBox><north>2</north><south>1</south><east>4</east><west>3</west><rotation>30</rotation></LatLonBox>
          </GroundOverlay></Folder></Folder>
      <Placemark>${line}</Placemark>
      <Placemark><Point/></Placemark>
      <GroundOverlay><Icon><href>data:,</href></Icon><LatLonBox><north>2</north></LatLonBox></GroundOverlay>`);
    const shapes = listShapes(layer);
    // Sorted by name, so the order in which the shapes are made does not matter. The empty point
    // and the picture with only a northern edge give no shape.
    expect(shapes.map(({ constructor }) => constructor.name).sort()).toEqual([
      ...['Marker', 'Marker', 'Polyline', 'Polyline', 'RotatedImageOverlay'],
    ]);
    expect(shapes.find((shape) => shape instanceof Marker)).toMatchObject({
      _latlng: { lat: 50.1, lng: 14.5 },
    });
    // The sign changes because KML turns pictures counterclockwise and the overlay turns them
    // clockwise.
    expect(shapes.find((shape) => 'angle' in shape.options)?.options).toMatchObject({ angle: -30 });
    // Two lines of three positions and two points make eight; the picture adds none.
    expect(layer.latLngs).toHaveLength(8);
  });

  test('positions may have blanks after their commas', () => {
    const read = (coordinates: string) => {
      const text = `<LineString><coordinates>${coordinates}</coordinates></LineString>`;
      return (listShapes(showKML(`<Placemark>${text}</Placemark>`))[0] as Polyline | undefined)?.getLatLngs();
    };
    const expected = [
      { lat: 50, lng: 14 },
      { lat: 51, lng: -15 },
    ];
    // A blank after a comma does not always end a position. In the last text the comma after 50 is
    // followed by -15, which must start a new position and not be taken as the height of the
    // first.
    for (const text of ['14, 50, 300\n-15, 51, 0', '14, 50 -15, 51', '14,50, -15,51,'])
      expect(read(text)).toMatchObject(expected);
  });

  test('a picture across the 180th meridian is not stretched around the Earth', () => {
    const box = '<north>-15</north><south>-20</south><east>-178</east><west>176</west>';
    const [picture] = listShapes(
      showKML(`<GroundOverlay><Icon><href>data:,</href></Icon><LatLonBox>${box}</LatLonBox></GroundOverlay>`),
    ) as [RotatedImageOverlay];
    // The eastern edge lies west of the western one, so a whole turn is added: -178 + 360 = 182.
    // The box is then 6 degrees wide instead of 354.
    expect(picture.getBounds().toBBoxString()).toBe('176,-20,182,-15');
  });

  test('areas keep their holes', () => {
    const read = (...rings: string[]) =>
      (
        listShapes(showKML(`<Placemark><Polygon>${rings.join('')}</Polygon></Placemark>`))[0] as Polygon
      ).getLatLngs();
    // One outer ring and two holes, although a hole stands before the outer ring in the file.
    expect(
      read(ring('innerBoundaryIs', 1), ring('outerBoundaryIs', 0), ring('innerBoundaryIs', 2)),
    ).toHaveLength(3);
    // Of two outer rings just one counts, so with the hole there are two rings.
    expect(
      read(ring('outerBoundaryIs', 0), ring('outerBoundaryIs', 1), ring('innerBoundaryIs', 2)),
    ).toHaveLength(2);
  });

  test('tracks and several shapes in one placemark share its popup', () => {
    // Track coordinates are separated by blanks, not commas, again with the longitude first. The
    // empty time must not disturb them.
    const track = '<gx:Track><when/><gx:coord>1 2 3</gx:coord><gx:coord>2 3 4</gx:coord></gx:Track>';
    const shapes = listShapes(
      showKML(`<Placemark><name>A &amp; B</name><description>&lt;b&gt;</description>
        <MultiGeometry>${line}${point}</MultiGeometry></Placemark>
        <Placemark><name>Flight</name>${track}</Placemark><Placemark>${line}</Placemark>`),
    );
    // Both shapes of the first placemark tell the same text, with the escaped tag shown as
    // letters. The last placemark has neither name nor description, so its shape has no popup and
    // gives null.
    expect(shapes.map((shape) => shape.getPopup() && openPopup(shape).textContent)).toEqual([
      ...['A & B<b>', 'A & B<b>', 'Flight', null],
    ]);
    expect((shapes[0] as Polyline)._path?.classList).toContain('tessera-interactive');
    expect((shapes[2] as Polyline).getLatLngs()).toMatchObject([{ lat: 2, lng: 1 }, { lat: 3 }]);
  });

  test('styles come from the document, from style maps and from the placemark itself', () => {
    // KML writes colours as alpha, blue, green, red. So 7f0000ff is red with an opacity of
    // 127/255, about 0.5, and 0000ff00 is green.
    const layer = showKML(`
      <Style id="a"><LineStyle><color>7f0000ff</color><width>5</width></LineStyle>
        <PolyStyle><color>0000ff00</color></PolyStyle></Style>
      <StyleMap id="m"><Pair><key>normal</key><styleUrl>#a</styleUrl></Pair></StyleMap>
      <StyleMap id="h"><Pair><key>highlight</key><styleUrl>#a</styleUrl></Pair></StyleMap>
      <Placemark><styleUrl>#m</styleUrl>${line}</Placemark>
      <Placemark><styleUrl>#h</styleUrl>${line}</Placemark>
      <Placemark><styleUrl>#a</styleUrl><Style><LineStyle><width>1</width></LineStyle></Style>${line}</Placemark>
      <Placemark><Style><IconStyle><color>ff0000ff</color></IconStyle></Style>${point}</Placemark>`);
    const options = listShapes(layer).map((shape) => (shape as Polyline).options);
    expect(options[0]).toMatchObject({ color: '#ff0000', weight: 5, fillColor: '#00ff00', fillOpacity: 0.2 });
    expect(options[0]?.opacity).toBeCloseTo(0.5, 2);
    // A style map with no normal pair gives no style, so the line keeps the default look.
    expect(options[1]).toMatchObject({ color: Polyline.defaultOptions.color, weight: 3 });
    // The placemark's own style wins for the width, while the colour it does not mention still
    // comes from the shared style.
    expect(options[2]).toMatchObject({ color: '#ff0000', weight: 1 });
  });

  test('shapes take the normal style of a map, wherever the one under the pointer stands', () => {
    const style = (id: string, width: number) =>
      `<Style id="${id}"><LineStyle><width>${width}</width></LineStyle></Style>`;
    const pair = (key: string, content: string) => `<Pair><key>${key}</key>${content}</Pair>`;
    const normal = pair('normal', '<styleUrl>#a</styleUrl>');
    const highlight = pair('highlight', '<styleUrl>#b</styleUrl>');
    // The three placemarks reach their style in different ways: through a shared map, through a
    // map of their own with references, and through a map with whole styles inside. The highlight
    // pair comes first in two of them, so taking the first pair would give the width 9.
    const layer = showKML(`${style('a', 1)}${style('b', 9)}
      <StyleMap id="m">${highlight}${normal}</StyleMap>
      <Placemark><styleUrl>#m</styleUrl>${line}</Placemark>
      <Placemark><StyleMap>${normal}${highlight}</StyleMap>${line}</Placemark>
      <Placemark><StyleMap>${pair('highlight', style('', 9))}${pair('normal', style('', 2))}</StyleMap>${line}</Placemark>`);
    expect(listShapes(layer).map((shape) => (shape as Polyline).options.weight)).toEqual([1, 1, 2]);
  });

  test('icons stand on their hot spot, and the standard marker where the picture is lost', async () => {
    const show = (hotSpot: string) => {
      const icon = `<IconStyle><Icon><href>data:,</href></Icon>${hotSpot}</IconStyle>`;
      const [marker] = listShapes(showKML(`<Placemark><Style>${icon}</Style>${point}</Placemark>`));
      // The margins shift the icon so that its anchor lies on the place, which makes them the
      // negative anchor in pixels.
      const { marginLeft, marginTop } = (marker as Marker).getElement()!.style;
      return [marginLeft, marginTop];
    };
    // Without a hot spot the picture, 32 pixels in size, is centred on its place.
    expect(show('')).toEqual(['-16px', '-16px']);
    const lost = document.querySelector<HTMLImageElement>('.tessera-marker-icon')!;
    // The height of a hot spot counts from the bottom, while margins count from the top: 31 - 0 =
    // 31 here, and 31 - 2 = 29 in the next case.
    expect(show('<hotSpot x="0.5" y="0" xunits="fraction" yunits="fraction"/>')).toEqual(['-16px', '-31px']);
    expect(show('<hotSpot x="20" y="2" xunits="pixels" yunits="pixels"/>')).toEqual(['-20px', '-29px']);
    // The picture "data:," can't be shown.
    await expect.poll(() => lost.src).toMatch(/marker-icon\.png$/);
    // The anchor has to change together with the picture, or the standard marker would point
    // beside its place.
    expect([lost.style.marginLeft, lost.style.marginTop]).toEqual(['-12px', '-41px']);
  });
});

describe('long files', () => {
  const fill = (count: number, write: (index: number) => string) =>
    Array.from({ length: count }, (_, index) => write(index)).join('\n');
  const minute = (index: number) => new Date(index * 60_000).toISOString();
  // Latitude and longitude use different quotation marks on purpose, since XML allows both. Extra
  // elements go in after the time.
  const writePoint = (index: number, texts = '') =>
    `<trkpt lat="${(46 + Math.sin(index / 99)).toFixed(5)}" lon='${index / 1e3}'><ele>${index % 7}</ele><time>${minute(index)}</time>${texts}</trkpt>`;
  // Reduces shapes to plain data, so that two layers can be compared by positions, colour and
  // popup without their ids or elements.
  const listLines = (layer: Layer) =>
    listShapes(layer).map((shape) => [
      shape instanceof Polyline ? shape.getLatLngs().map(String) : shape.constructor.name,
      shape instanceof Polyline && shape.options.color,
      (shape.getPopup() as Popup | undefined)?.getContent(),
    ]);
  // Collects what could mislead a quick reader of points: points inside a comment and inside
  // CDATA, missing or bad coordinates, a digit written as a character reference, foreign elements
  // with a time of their own, and attributes on the time.
  const gpx = `<?xml version="1.0"?><gpx xmlns:h="h"><wpt lat="1" lon="2"><name>Hut</name></wpt>
    <!-- <trkpt lat="1" lon="1"><time/></trkpt> <trk> -->
    <trk><name>Way</name><desc><![CDATA[<trkpt lat="1" lon="1"/> and]]></desc><trkseg>
      ${fill(2000, writePoint)}
      <trkpt lon="7" lat="45"/><trkpt lon="8" lat="45"/><trkpt lon="9" lat=""/><trkpt lat="1"/>
      <trkpt lat="46,5" lon="8"/><trkpt lat="&#52;5" lon="8"/><trkpt lat="44" lon="8"><!-- </trkpt> --></trkpt>
      ${fill(500, (index) => writePoint(3000 + index, '<h:a><h:rate unit="1">99</h:rate></h:a>'))}
      ${fill(9, (index) => writePoint(4000 + index, '<h:a><h:time>2001-01-01</h:time></h:a>'))}
      ${fill(9, (index) => writePoint(5000 + index).replace('<time>', '<time zone="UTC">'))}
      </trkseg><trkseg>${writePoint(1)}${writePoint(2, '<desc>Top</desc>')}${writePoint(3, '<desc>End</desc>')}</trkseg></trk>
    <rte>${fill(9, (index) => `<rtept lat="${index}" lon="${index}"><name>${index}</name></rtept>`)}</rte></gpx>`;
  // Mixes elements with and without a prefix, and puts an unreadable word near the end of a very
  // long list of coordinates.
  const kml = `<k:kml xmlns:k="k" xmlns:gx="g"><k:Placemark><k:name>A</k:name><k:LineString><k:coordinates>
      ${fill(15_000, (index) => `${index / 100},${(index % 90) + 0.5},300`)} junk 1, 2</k:coordinates></k:LineString></k:Placemark>
    <Placemark><Point><coordinates>1,2</coordinates></Point></Placemark>
    <Placemark><gx:Track>${fill(900, (index) => `<when>${minute(index)}</when>\n<gx:coord>${index / 10} 5 0</gx:coord>`)}</gx:Track></Placemark></k:kml>`;

  test.each([
    ['a GPX', gpx, (xml: Document) => new GPX(xml).parse()],
    ['a GPX with speeds', gpx, (xml: Document) => new GPX(xml).speedSplitEnable({ chunks: 50 }).parse()],
    ['a KML', kml, (xml: Document) => new KML(xml)],
  ])('%s shows the same as one that is parsed as a whole', async (_, text, show) => {
    const xml = await parseLongXML(text);
    // The texts hold thousands of elements when parsed as a whole. So few here prove that the
    // points were condensed; otherwise the comparison below would prove nothing.
    expect(xml.getElementsByTagName('*').length).toBeLessThan(200);
    const lines = listLines(show(xml));
    // Two empty results would be equal too.
    expect(lines.length).toBeGreaterThan(2);
    expect(lines).toEqual(listLines(show(parseXML(text))));
  });

  test('marks that a file brings along stand for nothing', async () => {
    const text = gpx.replace('<trk>', '<trk><trkseg><trkpt condensed="0 1000000000"/></trkseg>');
    const lines = listLines(new GPX(await parseLongXML(text)).parse());
    expect(lines).toEqual(listLines(new GPX(parseXML(gpx)).parse()));
  });

  test('a GeoJSON shows the same as one that is parsed as a whole', async () => {
    // Every second position has a height, so the lists mix positions of two and of three numbers.
    const line = Array.from({ length: 9000 }, (_, index) => [
      index / 100,
      index % 80,
      ...(index % 2 ? [7] : []),
    ]);
    // Missing positions, a missing number and an empty position have to survive the condensed
    // reading just as the plain one treats them.
    const odd = [[1, 2], null, [3, null], [5, 6], []];
    const geometries = [
      { type: 'LineString', coordinates: line },
      { type: 'LineString', coordinates: odd },
      { type: 'MultiLineString', coordinates: [line.slice(0, 9), odd] },
      { type: 'Polygon', coordinates: [line.slice(0, 5), line.slice(1, 4)] },
      { type: 'MultiPolygon', coordinates: [[line.slice(0, 5), line.slice(1, 4)], [line.slice(6, 9)]] },
      { type: 'MultiPoint', coordinates: line.slice(0, 2) },
      { type: 'GeometryCollection', geometries: [{ type: 'LineString', coordinates: line.slice(0, 3) }] },
    ];
    const features = [...geometries, null].map((geometry) => ({ type: 'Feature', properties: {}, geometry }));
    const text = JSON.stringify({ type: 'FeatureCollection', features }).padEnd(200_000);
    const describe = (data: object) => JSON.stringify(new GeoJSON(data as never).toGeoJSON());
    const data = await parseLongGeoJSON(text);
    // Makes sure that the long lists were really read in the other form, before the next line
    // demands that the resulting layers write the same GeoJSON.
    expect(JSON.stringify(data)).not.toBe(text.trim());
    expect(describe(data)).toBe(describe(JSON.parse(text)));
    await expect(parseLongGeoJSON(`${text}]`)).rejects.toThrow(SyntaxError);
  });

  test.each([
    ['is cut off', gpx.slice(0, -2000)],
    ['holds the zeros of a failed device', gpx.replace('<ele>3</ele>', '<ele>\0</ele>')],
    ['has a prefix that nobody declared', gpx.replace('xmlns:h', 'xmlns:i')],
    ['declares entities', gpx.replace('<gpx', '<!DOCTYPE x [<!ENTITY a "b">]><gpx')],
    [
      'hides entities',
      gpx.replace('<gpx', '<!--<a>--><?b <c?><!DOCTYPE x "[" [<!--<d>--><!ENTITY a "b">]><gpx'),
    ],
  ])('one that %s is refused, and the line is named', async (_, text) => {
    // Keeps just the line number or the word for entities, as the rest of the message may differ
    // between the two ways of reading.
    const tellReason = ({ message }: Error) => /line \d+|entities/.exec(message)?.[0];
    const reason = await parseLongXML(text).then(() => 'none', tellReason);
    expect(() => parseXML(text)).toThrow(reason);
    // Needed because `toThrow(undefined)` accepts every error: a message without a line number
    // would otherwise pass.
    expect(reason).toBeTruthy();
  });

  test('a point of many broken tags holds nobody up', async () => {
    // The blanks at the end make the text long; the ninety broken tags sit inside a single point,
    // where repeated searching would take the most time.
    const point = `<trkpt lat="1" lon="2">${'</a/>'.repeat(90)}<b><time>x</time></b></trkpt>`;
    await expect(parseLongXML(`<gpx>${point.padEnd(200_000)}</gpx>`)).rejects.toThrow('line 1');
  });

  test('a reading that is called off ends at once', async () => {
    const controller = new AbortController();
    const reading = parseLongXML(gpx, 'GPX', controller.signal);
    // Called while the reading is still under way, so the promise has to reject instead of
    // delivering a document.
    controller.abort();
    await expect(reading).rejects.toThrow('abort');
  });
});

describe('files that can’t be shown', () => {
  // The entity case would grow to 100,000 times 20,000, or two thousand million characters, so it
  // must be refused before the browser expands it.
  test.each([
    {
      name: 'cut off',
      text: '<gpx><trk><trkseg>',
      message: /^GPX: the file can't be read \(error on line 1 /,
    },
    { name: 'no XML', text: 'Hello', message: /^GPX: the file can't be read/ },
    {
      name: 'entities that grow for minutes',
      text: `<?xml version="1.0"?><!DOCTYPE x [<!ENTITY a "${'x'.repeat(100_000)}">]><gpx>${'&a;'.repeat(20_000)}</gpx>`,
      message: /declares entities/,
    },
    { name: 'endless nesting', text: '<gpx>'.repeat(50_000), message: /^GPX: the file can't be read/ },
  ])('$name: the message tells why', ({ text, message }) => {
    expect(() => parseXML(text, 'GPX')).toThrow(message);
  });

  test('blank lines may stand before the declaration, and the message still names the line', () => {
    // XML allows the declaration only at the very start of a text, so the blank lines have to be
    // dealt with before parsing, yet still count in the line numbers of errors.
    expect(parseXML('\n \n<?xml version="1.0" encoding="UTF-8"?>\n<gpx/>').documentElement.localName).toBe(
      'gpx',
    );
    expect(() => parseXML('\n<?xml version="1.0"?>\n<gpx></kml>')).toThrow('line 3');
  });

  test('a document that the caller has parsed is checked too', () => {
    // `DOMParser` does not throw on damaged XML but returns a document that describes the error.
    // KML notices it in its constructor, GPX in `parse`.
    const damaged = new DOMParser().parseFromString('<kml><Placemark></kml>', 'text/xml');
    expect(() => new KML(damaged)).toThrow(/^KML: the file can't be read/);
    expect(() => new GPX(damaged).parse()).toThrow(/^GPX: the file can't be read/);
  });

  test('folders as deep as the browser reads them are shown', () => {
    const depth = 4000;
    const placemark = '<Placemark><Point><coordinates>1,2</coordinates></Point></Placemark>';
    // Each folder holds another folder and, after it, a placemark of its own. With the innermost
    // one that makes 4001 places, and a reader that runs out of stack on the way down would fail
    // here.
    const layer = showKML(`${'<Folder>'.repeat(depth)}${placemark}${`${placemark}</Folder>`.repeat(depth)}`);
    expect(layer.latLngs).toHaveLength(depth + 1);
  });
});

import { idbInstances, map, servers, storage, store, trans } from '@kovraCore';
import type { Icon, Marker, Polyline } from '@tessera';
import { expect, onTestFinished, test } from 'vitest';
import { showReadyMap } from '../../../../tessera/testMap';
import { createFileLayer, findFileBounds, listShapes } from './createFileLayer';
import { coverUserFile, displayReadFile, isUserFileShown, removeUserFile } from './displayUserFile';
import { forgetFile, keepFile, noteAboutFile, readKeptFile } from './keptFile';
import { decodeContentUrl, loadContent } from './loadUpload';

test.each([
  ['https://files.example/a b.gpx', 'https://files.example/a%20b.gpx'],
  ['/users/v1/data/favs', undefined],
  ['//files.example/a.gpx', undefined],
  [`${servers.dataNode}/users/settings`, undefined],
  [`${servers.media}/../account/api/info`, undefined],
  ['javascript:alert(1)', undefined],
  ['data:text/html,x', undefined],
])('the content at %s is loaded from %s', (address, expected) => {
  expect(decodeContentUrl(encodeURIComponent(address))).toBe(expected);
});

test('an address that is refused or can not be decoded is a failed request', async () => {
  for (const address of ['%E0%A4%A', '%2Fusers'])
    await expect(loadContent(address)).rejects.toHaveProperty('status', 400);
});

test.each([false, true])(
  'a track across the 180th meridian stays short, with speed colours: %s',
  async (showSpeed) => {
    const points = [176, 177, 178, 179, -179, -178, -177, -176].map(
      (lon) => `<trkpt lat="-17" lon="${lon}"/>`,
    );
    const gpx = `<gpx><wpt lat="-18" lon="-175"/><trk><trkseg>${points.join('')}</trkseg></trk></gpx>`;
    const bounds = findFileBounds((await createFileLayer(gpx, 'gpx', { showSpeed }))!);
    expect([bounds.getWest(), bounds.getEast(), bounds.getSouth()]).toEqual([176, 185, -18]);
  },
);

const box = (west: number, east: number) => `[[[${west},0],[${east},0],[${east},9],[${west},9]]]`;

test.each([
  ['a line that crosses', 'MultiLineString', '[[[178,0],[-179,0]],[[-179,0],[-177,9]]]', [178, 183]],
  ['a line that is cut at', 'MultiLineString', '[[[-180,0],[-177,9]],[[178,0],[180,0]]]', [-182, -177]],
  ['an area that is cut at', 'MultiPolygon', `[${box(170, 180)},${box(-180, -170)}]`, [170, 190]],
  ['an area that is not near', 'MultiPolygon', `[${box(-170, 20)},${box(30, 170)}]`, [-170, 170]],
])('%s the 180th meridian keeps its parts together', async (_, type, coordinates, expected) => {
  const content = `{"type":"${type}","coordinates":${coordinates}}`;
  const [shape] = listShapes((await createFileLayer(content, 'geojson'))!) as Polyline[];
  expect([shape!.getBounds().getWest(), shape!.getBounds().getEast()]).toEqual(expected);
});

test.each([
  ['nothing', '{"type":"FeatureCollection","features":[]}'],
  ['the metres of a projection', '{"type":"LineString","coordinates":[[2600000,1200000],[2601000,1201000]]}'],
])('a file that holds %s is refused', async (_, content) => {
  const file = { fileName: 'a.json', size: content.length, type: 'geojson', content } as const;
  await expect(displayReadFile(file)).rejects.toThrow('a.json holds no place to show');
});

test('an area that has nothing to tell leaves its clicks to the map', async () => {
  const map = await showReadyMap({ center: [50, 15] });
  const corners = '[[[0, 30], [0, 60], [30, 60], [30, 30], [0, 30]]]';
  const content = `{"type": "Polygon", "coordinates": ${corners}}`;
  (await createFileLayer(content, 'geojson'))!.addTo(map);
  const places: unknown[] = [];
  map.on('click', ({ latlng }) => places.push(latlng));
  const middle = { clientX: 200, clientY: 150 };
  document
    .elementFromPoint(middle.clientX, middle.clientY)!
    .dispatchEvent(new MouseEvent('click', { ...middle, bubbles: true }));
  expect(places).toMatchObject([{ lat: expect.closeTo(50), lng: expect.closeTo(15) }]);
});

test('content of another kind is refused by name', async () => {
  await expect(createFileLayer('<svg/>', 'kml')).rejects.toThrow('Unexpected root node name: svg');
  expect(await createFileLayer('a,b', 'csv')).toBeUndefined();
});

test('half a track does not pass for the whole', async () => {
  const file = {
    fileName: 'a.gpx',
    size: 60,
    type: 'gpx',
    content: '<gpx><trk><trkseg><trkpt lat="1" lon="2"/>',
  } as const;
  await expect(displayReadFile(file)).rejects.toThrow("can't be read");
});

test("the button that closes a place's text is named in the user's language", async () => {
  const map = await showReadyMap({ center: [50, 15] });
  const gpx = '<gpx><wpt lat="50" lon="15"><name>Camp</name></wpt></gpx>';
  const [place] = listShapes((await createFileLayer(gpx, 'gpx'))!);
  place!.addTo(map).openPopup();
  const button = map.getContainer().querySelector('.tessera-popup-close-button');
  expect(button?.getAttribute('aria-label')).toBe(trans.t.CLOSE);
});

test("the pictures of a file come from other servers than the back end, and don't tell them of the page", async () => {
  const place = (href: string) =>
    `<Placemark><Style><IconStyle><Icon><href>${href}</href></Icon></IconStyle></Style>
    <Point><coordinates>1,2</coordinates></Point></Placemark>`;
  const addresses = [
    'http://icons.example/a.png',
    `${servers.account}/api/logout`,
    '../a.png',
    'data:image/png,a',
  ];
  const kml = `<kml>${addresses.map(place).join('')}</kml>`;
  const markers = listShapes((await createFileLayer(kml, 'kml'))!) as Marker[];
  const pictures = markers.map(({ options }) => (options.icon as Icon).createIcon() as HTMLImageElement);
  expect(pictures[0]).toMatchObject({ src: 'https://icons.example/a.png', referrerPolicy: 'no-referrer' });
  expect(pictures[1]!.src).toBe(pictures[2]!.src);
  expect(pictures[1]!.src).not.toContain('logout');
  expect(pictures[3]!.src).toBe('data:image/png,a');
});

test('a file comes to the map once no other screen shows its route', async () => {
  const style = 'position:absolute;width:256px;height:256px';
  document.body.innerHTML = `<div id="map-container"><div id="tessera-map" style="${style}"></div></div>`;
  map.init();
  onTestFinished(() => void map.map.remove());
  const content = '{"type":"LineString","coordinates":[[7,46],[8,47]]}';
  const file = { fileName: 'a.json', size: content.length, type: 'geojson', content } as const;
  const countLines = () => document.querySelectorAll('.tessera-pane path[stroke]').length;
  coverUserFile(content.length);
  await displayReadFile(file);
  expect([isUserFileShown(file), countLines()]).toEqual([true, 0]);
  coverUserFile();
  await expect.poll(countLines).toBe(1);
  removeUserFile();
  await expect.poll(countLines).toBe(0);
});

test('an opened file waits for whoever has opened it, until they remove it', async () => {
  onTestFinished(() => void store.remove('user'));
  const signIn = (id: number) => store.set('user', { id } as never);
  const file = { fileName: 'a.json', size: 2, type: 'geojson', content: '{}' } as const;
  signIn(1);
  keepFile(file, { showSpeed: false, description: 'Our valley', makePrivate: true });
  await expect.poll(readKeptFile).toMatchObject({
    file,
    about: { description: 'Our valley', makePrivate: true },
  });
  signIn(2);
  expect(await readKeptFile()).toBeUndefined();
  signIn(1);
  forgetFile();
  keepFile({ ...file, fileName: 'b.json' }, { showSpeed: false, description: '', makePrivate: false });
  await expect.poll(readKeptFile).toMatchObject({ file: { fileName: 'b.json' } });
  forgetFile();
  expect(await readKeptFile()).toBeUndefined();
});

test('what another page of the app has opened since stays when this one removes its own', async () => {
  const about = { showSpeed: false, description: 'Ours', makePrivate: false };
  keepFile({ fileName: 'a.json', size: 2, type: 'geojson', content: '{}' }, about);
  const theirs = { ...about, description: 'Theirs', openedAt: 1 };
  storage.put('settings_openedFile', theirs);
  await idbInstances.openedFileIdb.put('file', { fileName: 'b.json' });
  noteAboutFile({ description: 'Ours still' });
  expect(store.get('openedFile')).toMatchObject({ description: 'Ours still' });
  forgetFile();
  expect(storage.get('settings_openedFile')).toEqual(theirs);
  expect(await idbInstances.openedFileIdb.get('file')).toMatchObject({ fileName: 'b.json' });
});

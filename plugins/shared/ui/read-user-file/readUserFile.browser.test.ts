import { expect, test } from 'vitest';
import { readUserFile } from './readUserFile';

const invalid = 'File content is not valid.';

test.each([
  ['route.xml', '<gpx/>', 'gpx'],
  ['Track.GPX', '\ufeff<?xml version="1.0"?><gpx/>', 'gpx'],
  ['mixed.gpx', '<kml/>', 'kml'],
  ['data.json', 'x'.repeat(40), 'geojson'],
  ['data.json', 'x'.repeat(41), 'File size is too large. Max allowed size is 40 bytes.'],
  ['track.gpx.txt', '<gpx/>', 'Error: Unsupported file type.'],
  ['page.xml', '<html/>', invalid],
  ['noted.xml', '<?a?>\n<!--<kml>--><!DOCTYPE a><g:gpx/>', 'gpx'],
  ['empty.kml', '', invalid],
  ['cut.gpx', '<gpx><trk></trk>', invalid],
  ['ended.gpx', '<gpx></gpx>\n<!-- by me -->\n', 'gpx'],
])('%s with %j gives "%s"', async (name, content, expected) => {
  const outcome = await readUserFile(new File([content], name), 40).then(({ type }) => type, String);
  expect(outcome).toBe(expected);
});

test.each([
  ['before another root', (notes: string) => `${notes}<svg/>`],
  ['before text that follows the root', (notes: string) => `<gpx/>${notes}text`],
])('many comments %s keep nobody waiting', async (_, write) => {
  const file = new File([write('<!-- a -->'.repeat(60))], 'a.xml');
  await expect(readUserFile(file, 1000)).rejects.toBe(invalid);
});

test.each([
  ['ISO-8859-1', 'Z\xfcrich', 'Zürich'],
  ['ISO-8859-1', 'Z\xc3\xbcrich \xef\xbf\xbd', 'Zürich \ufffd'],
  ['x-unknown', 'Z\xfcrich', 'Z\ufffdrich'],
  ['ISO-8859-1', 'Z\xfcrich', 'Zürich', '\r\n'],
])(
  'a name in a file declared as %s with the bytes %j reads %s',
  async (encoding, bytes, name, start = '') => {
    const write = (label: string, text: string) =>
      `${start}<?xml version="1.0" encoding="${label}"?><gpx><name>${text}</name></gpx>`;
    const file = Uint8Array.from(write(encoding, bytes), (byte) => byte.charCodeAt(0));
    const { content } = await readUserFile(new File([file], 'a.gpx'), 1000);
    expect(content).toBe(write('UTF-8', name));
  },
);

test.each([true, false])('a file in UTF-16 is read, its low bytes first: %s', async (isLittleEndian) => {
  const text = '\ufeff<?xml version="1.0" encoding="UTF-16"?><gpx><name>Łódź</name></gpx>';
  const view = new DataView(new ArrayBuffer(2 * text.length));
  for (let i = 0; i < text.length; i++) view.setUint16(2 * i, text.charCodeAt(i), isLittleEndian);
  const { type, content } = await readUserFile(new File([view], 'a.gpx'), 1000);
  expect([type, content]).toEqual([
    'gpx',
    '<?xml version="1.0" encoding="UTF-8"?><gpx><name>Łódź</name></gpx>',
  ]);
});

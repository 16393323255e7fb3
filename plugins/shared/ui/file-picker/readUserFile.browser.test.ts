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
  ['cut.gpx', '<gpx><trk>', invalid],
  ['empty.kml', '', invalid],
])('%s with %j gives "%s"', async (name, content, expected) => {
  const outcome = await readUserFile(new File([content], name), 40).then(({ type }) => type, String);
  expect(outcome).toBe(expected);
});

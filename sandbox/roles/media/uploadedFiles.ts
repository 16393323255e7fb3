/*
 * Hands out what users uploaded, as the file itself or as a small map with its lines drawn on it,
 * and a GeoJSON file of ferries written for the present moment. The texts go out as plain-text
 * attachments. A thumbnail is fitted and painted by the helpers of the static maps, then kept
 * under the upload's id.
 */
import { projectPlace } from '../../maps/projection';
import { createTileStore } from '../../maps/tileStore';
import type { Answer, Role } from '../../server/routes';
import type { UploadedFile } from '../../uploads/createUploads';
import { readLines } from '../../uploads/readLines';
import { writeFerries } from '../../uploads/sampleFiles';
import { drawSection, fitSection } from '../staticMaps';

const thumbnailSize = 128;
/** The share of the picture that the file takes at most. */
const filledShare = 0.85;

/** Users wrote it, so no browser must take it for a page or a script. */
const asDownload = (body: string, fileName: string): Answer => ({
  body,
  type: 'text/plain; charset=utf-8',
  headers: {
    'x-content-type-options': 'nosniff',
    'content-disposition': `attachment; filename="${fileName.replace(/[^\w.-]/g, '_')}"`,
  },
});

async function drawThumbnail(file: UploadedFile): Promise<Buffer> {
  const places = readLines(file);
  // Lines are shifted by whole turns towards this longitude. With 179 first, -179 becomes 181,
  // because (179 + 179) / 360 rounds to 1.
  const firstLon = places[0]?.[0]![0] ?? 0;
  // All on one side of the 180th meridian.
  const lines = places.map((line) =>
    line.map(([lon, lat]) => projectPlace(lat, lon + 360 * Math.round((firstLon - lon) / 360))),
  );
  // A file without lines gets the corners of the whole world, as the `reduce` below has no start
  // value and would throw on an empty list.
  const points = lines.length
    ? lines.flat()
    : [
        [0, 0],
        [1, 1],
      ];
  const findCorner = (pick: (a: number, b: number) => number) =>
    points.reduce(([a, b], [x, y]) => [pick(a!, x!), pick(b!, y!)]) as [number, number];
  // The zoom is chosen for 108.8 pixels, then `size` is set back to 128, which leaves the margin.
  // The order of the two entries matters.
  const section = {
    ...fitSection(findCorner(Math.min), findCorner(Math.max), filledShare * thumbnailSize),
    size: thumbnailSize,
  };
  const { canvas, toPixel } = await drawSection(section);

  const context = canvas.getContext('2d');
  Object.assign(context, { lineCap: 'round', lineJoin: 'round' });
  for (const line of lines) {
    const [x, y] = toPixel(line[0]!);
    context.moveTo(x, y);
    // A line of a single point has no length, so a small circle marks it.
    if (line.length === 1) context.arc(x, y, 3, 0, 2 * Math.PI);
    else for (const point of line) context.lineTo(...toPixel(point));
  }
  // The same path is stroked twice, and white must come first: the narrower red then leaves a rim
  // of 2 pixels on either side.
  for (const [strokeStyle, lineWidth] of [
    ['#fff', 9],
    ['#c62f2f', 5],
  ] as const) {
    Object.assign(context, { strokeStyle, lineWidth }).stroke();
  }
  return canvas.encode('jpeg', 85);
}

export const uploadedFiles: Role = ({ now, uploads }) => {
  const getPicture = createTileStore(8 * 1024 * 1024);
  return {
    'GET /uploads/:id/content': ({ params }) => {
      const { content, fileName } = uploads.get(params.id!);
      return asDownload(content, fileName);
    },
    'GET /uploads/:id/thumbnail.jpg': async ({ params }) => {
      const upload = uploads.get(params.id!);
      return {
        body: await getPicture(upload.id, () => drawThumbnail(upload)),
        type: 'image/jpeg',
        maxAgeSeconds: 3600,
      };
    },
    'GET /live/ferries.geojson': () => asDownload(writeFerries(now()), 'ferries.geojson'),
  };
};

import * as v from 'valibot';
import { lenient, listOf, webAddress } from '../../state/answer-shapes/index';

export const timespans = ['day', 'month', 'year', 'lifetime'] as const;
export type Timespan = (typeof timespans)[number];

const text = lenient(v.string());
const timestamp = v.pipe(v.number(), v.minValue(0), v.maxValue(8.64e15));

export const webcamShape = v.object({
  id: v.number(),
  title: v.fallback(v.string(), ''),
  shortTitle: text,
  viewCount: lenient(v.number()),
  lastUpdate: lenient(timestamp),
  lastDaylight: lenient(timestamp),
  location: v.object({
    lat: v.pipe(v.number(), v.minValue(-90), v.maxValue(90)),
    lon: v.number(),
    city: text,
    title: text,
    country: text,
  }),
  images: v.fallback(v.object({ current: lenient(webAddress), daylight: lenient(webAddress) }), {}),
  availableArchiveTypes: lenient(listOf(v.picklist(timespans))),
  /** "current" has no timelapse, "day" only that of a day. */
  timelapseType: text,
  stream: lenient(webAddress),
  pageUrl: lenient(webAddress),
  promotion: lenient(
    v.object({ title: v.string(), description: text, pageUrl: webAddress, logoUrl: lenient(webAddress) }),
  ),
});

export const webcamsListShape = v.object({
  total: v.fallback(v.number(), 0),
  cams: listOf(webcamShape, ({ id }) => id),
});

export const archiveShape = listOf(v.object({ timestamp, url: webAddress }));

export const categoriesShape = listOf(v.object({ id: v.string(), name: v.string() }), ({ id }) => id);

export type WebcamRecord = v.InferOutput<typeof webcamShape>;
/** The archive is asked for in the size of the record's pictures. */
export type WebcamDetail = WebcamRecord & { imageSize: string };
export type WebcamArchiveFrame = v.InferOutput<typeof archiveShape>[number];
export type WebcamCategory = v.InferOutput<typeof categoriesShape>[number];

/** The newest picture with its time; the newest one by day where that is wanted and there is one. */
export function choosePicture({ images, lastUpdate, lastDaylight }: WebcamRecord, wantsDaylight: boolean) {
  return wantsDaylight && images.daylight
    ? { url: images.daylight, ts: lastDaylight ?? lastUpdate, state: 'daylight' as const }
    : { url: images.current, ts: lastUpdate };
}

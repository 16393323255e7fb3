import { http, utils } from '@kovraCore';
import * as v from 'valibot';
import { lenient, listOf, readableListOf } from '../../state/answer-shapes/index';

const text = lenient(v.string());
const instant = lenient(v.number());
const localTime = lenient(
  v.object({ weekday: v.string(), day: v.number(), hour: v.union([v.string(), v.number()]) }),
);
const wording = v.object({
  headline: text,
  description: text,
  instruction: text,
  event: text,
  senderName: text,
});

/** Any field may be missing: a warning in force is shown with whatever is known of it. */
const recordShape = v.object({
  /** The second character of the ident is the letter of the event's type. */
  ident: text,
  severity: v.fallback(v.string(), ''),
  start: instant,
  end: instant,
  startLocal: localTime,
  endLocal: localTime,
  updated: instant,
  event: text,
  senderName: text,
  author: text,
  areaDesc: text,
  certainty: text,
  languages: lenient(listOf(v.string())),
  info: lenient(v.record(v.string(), lenient(wording))),
});

const responseShape = v.object({
  data: readableListOf(recordShape),
  celestial: lenient(v.object({ TZname: v.string(), TZoffsetFormatted: v.string() })),
});

export type CapAlertRecord = v.InferOutput<typeof recordShape>;
export type CapAlertsResponse = v.InferOutput<typeof responseShape>;

/** The warnings in force at a point. Without any the status is 204 and the list is empty. */
export async function getCapAlerts(
  lat: number,
  lon: number,
  lang?: string,
): Promise<{ status: number; data: CapAlertsResponse }> {
  const point = `${utils.normalizeLatLon(lat)}/${utils.normalizeLatLon(lon)}`;
  const query = `detailed=true${lang ? `&lang=${encodeURIComponent(lang)}` : ''}`;
  const shape = v.union([v.literal(''), responseShape]);
  const { status, data } = await http.get(`/capalerts/${point}?${query}`, { shape });
  return { status, data: data || { data: [] } };
}

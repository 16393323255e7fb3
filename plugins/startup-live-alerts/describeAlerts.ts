/*
 * Turns a raw answer about alerts into what the card draws. The answer is first forced into a
 * known shape; then the first storm, rain and cyclone are picked out, and they decide message,
 * picture and dot. Storm and rain count as near, so a cyclone takes over the message and the
 * middle of the picture when those two have nothing to say.
 */
import { fetch, type LatLon } from '@kovraCore';
import * as v from 'valibot';
import { lenient, listOf } from '../shared/state/answer-shapes/index';

/**
 * A missing or wrong text becomes empty, so it does not cost the whole alert.
 */
const text = v.fallback(v.string(), '');

const alertsShape = listOf(
  v.object({
    type: v.string(),
    title: text,
    body: text,
    lat: lenient(v.number()),
    lon: lenient(v.number()),
    stormId: lenient(v.union([v.string(), v.number()])),
  }),
);

/**
 * The order matters twice: it sorts the badges, and `describeAlerts` destructures its three finds
 * by it.
 */
const typeOrder = ['storm', 'rain', 'hurricane'];
const leadingEmoji =
  /^(?:[\u{1F300}-\u{1F64F}\u{1F680}-\u{1F6FF}\u{2600}-\u{27BF}\u{1F1E6}-\u{1F1FF}]\uFE0F? ?)+/u;

/**
 * Types not listed share rank 3, and as sorting is stable they keep the order of the answer.
 */
const rank = (type: string) => (typeOrder.includes(type) ? typeOrder.indexOf(type) : typeOrder.length);

/** What the card says of the alerts at a place; nothing if none of them can be read. */
export function describeAlerts(answer: unknown, place: LatLon) {
  const alerts = v.parse(v.fallback(alertsShape, []), answer);
  if (!alerts[0]) return undefined;
  const [storm, rain, cyclone] = typeOrder.map((type) => alerts.find((alert) => alert.type === type));
  // Leaves out absent alerts and empty bodies, so no stray ". " appears.
  const nearby = [storm?.body, rain?.body].filter(Boolean).join('. ');
  const distant = nearby ? undefined : cyclone;
  const isOnRadar = Boolean(storm ?? rain);
  const size = isOnRadar ? 200 : 400;
  // `??` keeps a coordinate of 0, which `||` would replace by the user's own.
  const middle = { lat: distant?.lat ?? place.lat, lon: distant?.lon ?? place.lon };
  return {
    message: nearby || (cyclone ?? alerts[0]).body,
    badges: alerts
      .toSorted((a, b) => rank(a.type) - rank(b.type))
      .slice(0, 3)
      .map(({ type, title }) => ({ type, text: title.replace(leadingEmoji, '') })),
    picture: fetch.getRadarSatImageUrl(isOnRadar ? 'radar' : 'satellite', { ...middle, w: size, h: size }),
    hasDot: !distant,
    isOnRadar,
    cyclone,
  };
}

/*
 * Checks the answers about webcams at run time and derives the static types from the same shapes,
 * so that check and type cannot drift apart. A title that fails becomes empty.
 */
import * as v from 'valibot';
import { listOf, webAddress } from '../../shared/state/answer-shapes/index';

export const webcamShape = v.object({
  id: v.number(),
  title: v.fallback(v.string(), ''),
  lastUpdate: v.number(),
  images: v.object({ current: webAddress }),
  location: v.object({ lat: v.number(), lon: v.number() }),
});

export type Webcam = v.InferOutput<typeof webcamShape>;

/** A picture for every hour, the oldest first. */
export const archiveShape = listOf(v.object({ timestamp: v.number(), url: webAddress }));

export type WebcamArchive = v.InferOutput<typeof archiveShape>;

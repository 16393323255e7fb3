/*
 * Shapes that check answers about the ascents of stations and turn ids into strings; a missing or
 * malformed list becomes an empty one instead of failing.
 */
import * as v from 'valibot';
import { listOf } from '../../../state/answer-shapes/index';

export const idShape = v.pipe(v.union([v.string(), v.number()]), v.transform(String));

const entry = v.object({ time: v.number(), format: v.string() });

/** Names one ascent of a station. */
export type AscentEntry = v.InferOutput<typeof entry>;

/** The newest first. */
export const ascentListShape = v.optional(
  v.fallback(
    listOf(entry, ({ time, format }) => `${time}#${format}`),
    [],
  ),
  [],
);

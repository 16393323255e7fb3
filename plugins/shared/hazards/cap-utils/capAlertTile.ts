import { errors, http } from '@kovraCore';
import type { TileCoords } from '@tessera';
import * as v from 'valibot';
import { checkedListOf, readableListOf } from '../../state/answer-shapes/index';
import { capAlertSpan } from './capAlertSpan';

/** Units of a tile's side, counted from its north-west corner. */
export const tileExtent = 4096;

type Point = [x: number, y: number];

const isPoint = (point: unknown): point is Point =>
  Array.isArray(point) && point.length === 2 && point.every(Number.isFinite);

/** A broken point is reported and costs only itself. */
const pointsShape = (describeFault: (points: unknown[]) => string) =>
  v.pipe(
    v.array(v.unknown()),
    v.transform((values) => {
      const points = values.filter(isPoint);
      if (points.length < values.length) errors.logError('cap-alerts', describeFault(values).slice(0, 300));
      return points;
    }),
  );

const letter = v.fallback(v.string(), '');
const tags = v.object({ severity: letter, type: letter, ...capAlertSpan });

const featureShape = v.variant('type', [
  v.object({
    /** The places of the warning's glyphs. */
    type: v.literal(1),
    geometry: pointsShape(
      (points) => `Invalid geometry for type 1: ${JSON.stringify(points.find((point) => !isPoint(point)))}`,
    ),
    tags,
  }),
  v.object({
    /** Lines, or the rings of an area by the even-odd rule. */
    type: v.picklist([2, 3]),
    geometry: readableListOf(pointsShape((ring) => `Invalid geometry ${JSON.stringify(ring)}`)),
    tags,
  }),
]);

const tileShape = v.union([
  v.literal(''),
  v.object({ features: v.optional(checkedListOf(featureShape), []) }),
]);

export type CapAlertFeature = v.InferOutput<typeof featureShape>;

export interface CapAlertTile {
  features: CapAlertFeature[];
  /** False where some could not be read. */
  isWhole: boolean;
}

/** `updateTime` gets a refresh past the caches on the way. */
export async function getCapAlertTile(
  { z, x, y }: TileCoords,
  updateTime = 0,
  abortSignal?: AbortSignal,
): Promise<CapAlertTile> {
  const options = { shape: tileShape, cache: false, abortSignal };
  const { data } = await http.get(`/capalerts/tiles/${z}/${x}/${y}?${updateTime}`, options);
  const { items, isWhole } = data ? data.features : { items: [], isWhole: true };
  return { features: items, isWhole };
}

import { http, servers } from '@kovraCore';
import type { GeoJSON } from 'geojson';
import * as v from 'valibot';
import { lenient, listOf } from '../../state/answer-shapes/index';

/** Whether it can be drawn shows when its layer is made. */
const outline = v.custom<GeoJSON>((value) => v.is(v.object({ type: v.string() }), value));
const level = v.optional(v.picklist([0, 1, 2, 3, 4, 5]), 0);

const regionShape = v.object({
  id: v.string(),
  geojson: outline,
  /** The part above the region's threshold. */
  highElevation: lenient(v.object({ geojson: outline })),
});
const regionsPath = '/avalanches/regions.json';
const groupsShape = listOf(v.object({ microRegions: listOf(regionShape) }));

const overviewShape = v.record(
  v.string(),
  lenient(
    v.object({
      low: level,
      high: level,
      threshold: lenient(v.union([v.number(), v.string()])),
      /** The outline of a region that the list of regions does not hold. */
      geojson: lenient(outline),
    }),
  ),
);

export type AvalancheMicroRegion = v.InferOutput<typeof regionShape>;
export type AvalancheOverview = v.InferOutput<typeof overviewShape>;

/** The danger of every rated region by its id; `date` is a local date such as 2026-01-31. */
export async function getAvalancheOverview(
  date: string,
  abortSignal?: AbortSignal,
): Promise<AvalancheOverview> {
  return (await http.get(`/avalanches/overview/${date}.json`, { shape: overviewShape, abortSignal })).data;
}

const readLength = ({ headers }: Response) => Number(headers.get('content-length'));

async function startDownload(onProgress: (share: number) => void, signal: AbortSignal): Promise<Response> {
  const url = `${servers.dataNode}${regionsPath}`;
  const response = await fetch(url, { signal });
  if (!response.ok || !response.body) return response;
  const total =
    readLength(response) || (await fetch(url, { method: 'HEAD', signal }).then(readLength, () => 0));
  let received = 0;
  const counter = new TransformStream<Uint8Array, Uint8Array>({
    transform(chunk, output) {
      received += chunk.length;
      // The size may be that of the compressed file.
      if (total) onProgress(Math.min(received / total, 1));
      output.enqueue(chunk);
    },
  });
  return new Response(response.body.pipeThrough(counter), response);
}

/** Downloads the large file of all regions; `onProgress` hears the share that has come, if its size is known. */
export async function loadAvalancheRegions(
  onProgress: (share: number) => void,
  signal: AbortSignal,
): Promise<AvalancheMicroRegion[]> {
  const connection = new AbortController();
  const abort = () => connection.abort();
  signal.addEventListener('abort', abort);
  try {
    const ongoingFetchRequest = startDownload(onProgress, connection.signal);
    const options = { ongoingFetchRequest, shape: groupsShape, json: true, cache: false };
    const { data } = await http.get(regionsPath, options);
    return data.flatMap(({ microRegions }) => microRegions);
  } finally {
    signal.removeEventListener('abort', abort);
    // What a server sends that has been given up would still count as progress.
    abort();
  }
}

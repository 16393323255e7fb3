import { tileLayerSource } from '@kovraCore';

/** Long enough for the step to be drawn. */
const keptMs = 15_000;

const files = new Map<string, Blob>();

/** Fetches the file of a tile that is soon to be drawn, and keeps it until some seconds after the answer is called. */
export async function loadFileAhead(url: string, signal: AbortSignal): Promise<() => void> {
  const fetched = files.has(url) ? undefined : await tileLayerSource.fetchImageBlob(url, signal);
  if (fetched?.valid) files.set(url, fetched.blob);
  return () => void setTimeout(() => files.delete(url), keptMs);
}

export function takeFile(url: string): Blob | undefined {
  const file = files.get(url);
  files.delete(url);
  return file;
}

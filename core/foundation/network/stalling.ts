export const longestSilenceMs = 30_000;
/** So much arrives in that time on any line that works at all, and is quicker read in one piece. */
const largestPieceBytes = 64 * 1024;

export class StallError extends Error {
  override name = 'StallError';
  override message = `The server sent nothing for ${longestSilenceMs / 1000} s`;
}

/** Settles like `next`, unless the server stays silent for too long. */
export function failWhenStalled<Value>(next: Promise<Value>): Promise<Value> {
  return new Promise((resolve, reject) => {
    const timer = setTimeout(() => reject(new StallError()), longestSilenceMs);
    next.then(resolve, reject).finally(() => clearTimeout(timer));
  });
}

/** The whole body. It may take as long as it likes while bytes keep coming. */
export async function readBody(response: Response): Promise<ArrayBuffer> {
  // The page has read its own requests ahead.
  if (response.bodyUsed) return response.arrayBuffer();
  const length = Number(response.headers.get('content-length') ?? Infinity);
  if (length <= largestPieceBytes) return failWhenStalled(response.arrayBuffer());

  const chunks: Uint8Array[] = [];
  const reader = response.body?.getReader();
  while (reader) {
    const { value } = await failWhenStalled(reader.read());
    if (!value) break;
    chunks.push(value);
  }
  const bytes = new Uint8Array(chunks.reduce((sum, chunk) => sum + chunk.length, 0));
  let offset = 0;
  for (const chunk of chunks) {
    bytes.set(chunk, offset);
    offset += chunk.length;
  }
  return bytes.buffer;
}

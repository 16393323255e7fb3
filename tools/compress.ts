import { createHash } from 'node:crypto';
import { mkdir, readdir, readFile, rename, writeFile } from 'node:fs/promises';
import { resolve } from 'node:path';
import { promisify } from 'node:util';
import { brotliCompress, gzip } from 'node:zlib';

const cache = resolve(import.meta.dirname, '../.cache/compressed');
const compressors = { br: promisify(brotliCompress), gz: promisify(gzip) };
const smallestCompressedBytes = 600;

/** Brotli at its best takes seconds for the map's engine, which seldom changes. */
export async function compressCached(bytes: Buffer, format: keyof typeof compressors): Promise<Buffer> {
  const file = resolve(cache, `${createHash('sha1').update(bytes).digest('hex')}.${format}`);
  return readFile(file).catch(async () => {
    const compressed = await compressors[format](bytes);
    const draft = `${file}.${crypto.randomUUID()}`;
    await mkdir(cache, { recursive: true });
    await writeFile(draft, compressed);
    await rename(draft, file);
    return compressed;
  });
}

/** Puts a `.br` and a `.gz` beside each script, style sheet and page, for the server to choose from. */
export async function compressFolder(folder: string): Promise<void> {
  const paths = (await readdir(folder, { recursive: true })).filter((path) => /\.(js|css|html)$/.test(path));
  const compressRest = async () => {
    for (let path = paths.pop(); path; path = paths.pop()) {
      const file = resolve(folder, path);
      const bytes = await readFile(file);
      if (bytes.length < smallestCompressedBytes) continue;
      for (const format of ['br', 'gz'] as const)
        await writeFile(`${file}.${format}`, await compressCached(bytes, format));
    }
  };
  await Promise.all(Array.from({ length: 4 }, compressRest));
}

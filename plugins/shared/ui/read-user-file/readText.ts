const declaredEncoding = /^(\s*<\?xml[^>]*\sencoding\s*=\s*["'])([^"']+)/;

function decode(bytes: ArrayBuffer, encoding: string): string | undefined {
  try {
    return new TextDecoder(encoding, { fatal: true }).decode(bytes);
  } catch {
    return undefined;
  }
}

/** Reads the mark at the start of files in UTF-16, which some programs of Windows write. */
function findWideEncoding([first, second]: Uint8Array): string | undefined {
  if (first === 0xff && second === 0xfe) return 'utf-16le';
  return first === 0xfe && second === 0xff ? 'utf-16be' : undefined;
}

async function decodeFile(file: Blob): Promise<string> {
  const wideEncoding = findWideEncoding(new Uint8Array(await file.slice(0, 2).arrayBuffer()));
  if (wideEncoding) return new TextDecoder(wideEncoding).decode(await file.arrayBuffer());
  const text = await file.text();
  const encoding = declaredEncoding.exec(text)?.[2];
  if (!encoding || !text.includes('\ufffd')) return text;
  const bytes = await file.arrayBuffer();
  // The character that stands for broken bytes may also be the file's own.
  if (decode(bytes, 'utf-8') !== undefined) return text;
  return decode(bytes, encoding) ?? text;
}

/**
 * Files are UTF-8, and older ones in the encoding that their XML declaration names. The text goes on as UTF-8 and
 * says so: some engines parse no XML that declares an encoding which they don't know.
 */
export async function readText(file: Blob): Promise<string> {
  return (await decodeFile(file)).replace(declaredEncoding, '$1UTF-8');
}

const declaredEncoding = /^(<\?xml[^>]*\sencoding\s*=\s*["'])([^"']+)/;

function decode(bytes: ArrayBuffer, encoding: string): string | undefined {
  try {
    return new TextDecoder(encoding, { fatal: true }).decode(bytes);
  } catch {
    return undefined;
  }
}

/** Files are UTF-8, and older ones in the encoding that their XML declaration names. The text goes on as UTF-8. */
export async function readText(file: Blob): Promise<string> {
  const text = await file.text();
  const encoding = declaredEncoding.exec(text)?.[2];
  if (!encoding || !text.includes('\ufffd')) return text;
  const bytes = await file.arrayBuffer();
  // The character that stands for broken bytes may also be the file's own.
  if (decode(bytes, 'utf-8') !== undefined) return text;
  return decode(bytes, encoding)?.replace(declaredEncoding, '$1UTF-8') ?? text;
}

import { readFileSync } from 'node:fs';
import { brotliDecompressSync } from 'node:zlib';

let names: Record<string, string> | undefined;

/** What a great city is called in other scripts than its own name, in no order and without their languages. */
export function findNamesInOtherScripts(countryCode: string, name: string): string[] {
  names ??= JSON.parse(
    brotliDecompressSync(readFileSync(new URL('./cityNames.br', import.meta.url))).toString(),
  ) as Record<string, string>;
  return names[`${countryCode} ${name}`]?.split(',') ?? [];
}

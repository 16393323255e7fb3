import type { Product } from '@kovraCore';

/** Tells the data node which model run the app shows: its reference time in ms, then its groups of steps. */
export async function getMinifestKey(product: Product): Promise<string> {
  const { ref, dst } = await product.loadMinifest();
  return [Date.parse(ref), ...dst.map((group) => group.join(','))].join(';');
}

/** Why a typed address is not that of a plugin below `base`, which ends with a slash; empty when it is. */
export function findAddressFault(address: string, base: string): string {
  if (!address) return 'URL is required';
  if (!address.startsWith(base)) return `URL must start with ${base}`;
  return /plugin(\.min)?\.js$/.test(address) ? '' : 'URL must end with plugin.js or plugin.min.js';
}

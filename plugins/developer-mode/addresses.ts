export const defaultAddress = 'https://localhost:9999/plugin.js';

/** A route carries the address without its scheme, unless that is plain HTTP. */
export const readRoute = (rest: string): string => (/^https?:\/\//.test(rest) ? rest : `https://${rest}`);

export const writeRoute = (address: string): string =>
  `/dev/${encodeURIComponent(address.replace(/^https:\/\//, '')).replace(/%2F|%3A/g, decodeURIComponent)}`;

/** A module that has come is never fetched again under its address. */
export function makeFresh(address: string): string {
  const [resource = ''] = address.split('#');
  return `${resource}${resource.includes('?') ? '&' : '?'}loaded=${Date.now()}`;
}

import type { ServerRole } from '../../../settings';

declare const __KOVRA_SERVERS__: Record<ServerRole, string>;
declare const __KOVRA_MAP_CREDIT__: { text: string; page: string };

const page = typeof location === 'undefined' ? 'http://localhost/' : location.href;

const absolute = (address: string) => new URL(address, page).href.replace(/\/+$/, '');

/** Who made the data of the tile server's maps, and the page that tells it in full. */
export const mapCredit = __KOVRA_MAP_CREDIT__;

/** The absolute address of each server role, without a trailing slash; the build settings name them. */
export const servers = Object.fromEntries(
  Object.entries(__KOVRA_SERVERS__).map(([role, address]) => [role, absolute(address)]),
) as Readonly<Record<ServerRole, string>>;

import { broadcast, pluginsCtrl, router, servers, utils, type PluginName } from '@kovraCore';

const dropScheme = (address: string) => address.replace(/^https?:\/\/(?:www\.)?/i, '');

/** Path and query of an address on the app's own web site; undefined for every other address. */
export function findSitePath(address: string, site = servers.webSite): string | undefined {
  if (!utils.toWebAddress(address)) return undefined;
  const [start, whole] = [dropScheme(site).toLowerCase(), dropScheme(address)];
  const rest = whole.slice(start.length);
  if (!whole.toLowerCase().startsWith(start) || !/^(?:[/?#]|$)/.test(rest)) return undefined;
  return rest.startsWith('/') ? rest : `/${rest}`;
}

/** Opens the screen that a path of the web site means, as the page's address would; yields whether there is one. */
export async function openSitePath(sitePath: string): Promise<boolean> {
  const [path = '', query] = sitePath.replace(/#.*/, '').split('?');
  const answer = router.resolveRoute(path, 'url', utils.parseQueryString(query));
  const route = await pluginsCtrl.openWith(answer, (found) => {
    if (found) broadcast.emit('rqstOpen', found.ident as PluginName, found.params);
  });
  return Boolean(route);
}

import { supportedLanguages } from '../lang/supportedLanguages.ts';
import { engineList } from './engines.ts';
import { mapCredit, serverSettings, version, type ServerRole } from '../settings.ts';
import { assetsFolder } from './buildConstants.ts';

/** Where the development server and the tests serve the page with the layouts for desktops. */
export const desktopPagePath = '/desktop.html';

const early: ServerRole[] = ['account', 'dataNode', 'tiles'];

/** Lets the browser look up other hosts while it still reads the page; a server beside the page needs none. */
function writeServerHints(): string {
  const isRemote = (address: string) => /^https?:/.test(address);
  const origins = new Set(
    Object.values(serverSettings)
      .filter(isRemote)
      .map((address) => new URL(address).origin),
  );
  const hints = [...origins].map((origin) => `<link rel="dns-prefetch" href="${origin}" />`);
  for (const role of early) {
    const address = serverSettings[role];
    const mode = role === 'tiles' ? '' : ' crossorigin="anonymous"';
    if (isRemote(address)) hints.push(`<link rel="preconnect" href="${new URL(address).origin}"${mode} />`);
  }
  return hints.join('\n    ');
}

export function fillPage(html: string, isDev: boolean): string {
  const folder = `/${assetsFolder}`;
  const imports = isDev
    ? { '@kovraCore': '/core/index.ts', '@tessera': '/tessera/index.ts' }
    : { '@kovraCore': `${folder}/core.js`, '@tessera': `${folder}/tessera.js` };
  const worker = isDev ? '/core/render/data-tiles/dataTileWorker.ts' : `${folder}/dataTileWorker.js`;
  return html
    .replace('%DATA_TILE_WORKER%', worker)
    .replace('%ENGINES%', engineList)
    .replace('%AGE_TEXTS%', `${folder}/ageTexts.json`)
    .replace('%LANGUAGES%', supportedLanguages.join(' '))
    .replace('%TEXTS%', `${folder}/lang/`)
    .replace('%IMPORT_MAP%', JSON.stringify({ imports }))
    .replace('<!-- %SERVER_HINTS% -->', writeServerHints())
    .replaceAll('%VERSION%', version)
    .replace('%MAP_CREDIT%', mapCredit.text)
    .replace('%MAP_CREDIT_PAGE%', mapCredit.page)
    .replace(/%SERVER:(\w+)%/g, (_, role: ServerRole) => serverSettings[role]);
}

/**
 * A window that is as narrow as a phone, mostly since its user has zoomed in, gets the layouts for phones. Unlike a media
 * query, its width stays the same while the page is printed.
 */
const desktopChoice = `
        var isNarrow = function () {
          return innerWidth <= 500;
        };
        var device = isNarrow() ? 'mobile' : 'desktop';
        addEventListener('resize', function () {
          if (isNarrow() !== (device === 'mobile')) location.reload();
        });`;

/** The start-up script itself never picks the class `desktop`. */
export function toDesktopPage(html: string): string {
  const choice = /var device = [^;]+;/;
  if (!choice.test(html)) throw new Error('toDesktopPage: the start-up script no longer sets "var device"');
  return html.replace(choice, desktopChoice.trim());
}

import { getPageAddress } from '../roles/media/outsidePages';
import type { SandboxRequest } from '../server/routes';

/** Made-up owners of radars, satellites and lightning sensors, by the file of their logo. */
export const providerNames: Record<string, string> = {
  'sample-radar-west.svg': 'Westwatch',
  'sample-radar-middle.svg': 'RainNet',
  'sample-radar-east.svg': 'Monsoon Eye',
  'sample-satellite-west.svg': 'Condor',
  'sample-satellite-middle.svg': 'Stork',
  'sample-satellite-east.svg': 'Crane',
  'lightning.svg': 'Boltline',
};

/** The provider of a kind that serves a longitude. */
export function findProvider(kind: 'radar' | 'satellite', lon: number, request: SandboxRequest) {
  const side = lon < -35 ? 'west' : lon < 60 ? 'middle' : 'east';
  const logo = `sample-${kind}-${side}.svg`;
  const name = providerNames[logo]!;
  return { name, url: getPageAddress(request, name), logo };
}

const signs = {
  radar:
    '<path d="M10 3a9 9 0 1 0 9 9M10 7.5a4.5 4.5 0 1 0 4.5 4.5M10 12l7-7" fill="none" stroke="#111" stroke-width="2"/>',
  satellite:
    '<circle cx="10" cy="12" r="4.5" fill="#888"/><ellipse cx="10" cy="12" rx="10" ry="4" fill="none" stroke="#888" stroke-width="1.5" transform="rotate(-30 10 12)"/>',
  lightning: '<path d="M12 2 4 14h5l-1 8 8-12h-5z" fill="#fff"/>',
};

/** The logo at a path among the web site's pictures, if it is one of these. */
export function drawProviderLogo(path: string): string | undefined {
  const file = path.replace(/^providers\//, '');
  if (file === path || !Object.hasOwn(providerNames, file)) return undefined;
  const name = providerNames[file]!;
  const kind = file.includes('radar') ? 'radar' : file.includes('satellite') ? 'satellite' : 'lightning';
  const colour = { radar: '#111', satellite: '#888', lightning: '#fff' }[kind];
  const textWidth = 8 * name.length;
  return `<svg xmlns="http://www.w3.org/2000/svg" width="${textWidth + 25}" height="24">${signs[kind]}<text x="24" y="17" textLength="${textWidth}" lengthAdjust="spacingAndGlyphs" font-family="sans-serif" font-size="14" font-weight="700" fill="${colour}">${name}</text></svg>`;
}

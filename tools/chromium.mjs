import { findProgram, installSystemPackages, isExecutable } from './systemPackages.mjs';

/** Browsers as users have them. */
export const fullBrowsers = ['chromium', 'chromium-browser', 'google-chrome-stable', 'google-chrome'];

/** Without windows of its own a browser does the work of the tests with less of the processor. */
const testBrowsers = ['chromium-headless-shell', ...fullBrowsers];

/** The browser's path: `CHROMIUM`, else the first of these on the PATH, else null. */
export function findChromium(names = testBrowsers) {
  if (process.env.CHROMIUM) return isExecutable(process.env.CHROMIUM) ? process.env.CHROMIUM : null;
  return findProgram(...names);
}

/** Finds a browser or, as root on a Debian system, installs the first of these; says what to do when neither works. */
export function requireChromium(names = testBrowsers) {
  const mayInstall = !findChromium(names) && !process.env.CHROMIUM;
  if (mayInstall) installSystemPackages(names[0], 'fonts-noto-core');
  const found = findChromium(names);
  if (found) return found;
  throw new Error(
    'The tests need Chromium. Install it (Debian: "apt-get install chromium") or set CHROMIUM to its path.',
  );
}

/** Flags that draw WebGL in software and keep the browser off the network. */
export const benchFlags = [
  '--use-angle=swiftshader',
  '--enable-unsafe-swiftshader',
  '--ignore-gpu-blocklist',
  '--disable-background-networking',
  '--disable-component-update',
  '--disable-sync',
  '--disable-quic',
  '--no-first-run',
  ...(process.getuid?.() === 0 ? ['--no-sandbox'] : []),
];

/** Putting the page together on a software GPU, as a phone does on its real one, would double the time of the tests. */
export const chromiumFlags = [...benchFlags, '--disable-gpu-compositing'];

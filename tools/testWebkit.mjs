/** Takes the app through the oldest and the newest WebKit of the system's packages. */
import { buildApp } from './build.mjs';
import { installPackages } from './install.mjs';
import { findProgram, installSystemPackages } from './systemPackages.mjs';
import { end, suite } from './testRun.mjs';

/** Programs, and the packages that have them. */
const needed = {
  WPEWebDriver: 'wpewebkit-driver',
  cog: 'cog',
  WebKitWebDriver: 'webkit2gtk-driver',
  Xvfb: 'xvfb',
};
const listMissing = () => Object.keys(needed).filter((program) => !findProgram(program));

try {
  installPackages();
  if (listMissing().length) installSystemPackages(...Object.values(needed));
  const missing = listMissing().map((program) => needed[program]);
  if (missing.length) {
    throw new Error(
      `The tests in WebKit need a Debian system with ${missing.join(', ')}. Install them with "apt-get install ${missing.join(' ')}".`,
    );
  }
} catch (error) {
  console.error(error.message);
  process.exit(1);
}

if (!process.env.KOVRA_BUILT && buildApp() !== 0) process.exit(1);
await suite('webkit');
end();

/** `npm run dev` and `npm run build`: Vite with the arguments given, once its packages are there. */
import { installPackages } from './install.mjs';

try {
  installPackages();
} catch (error) {
  console.error(error.message);
  process.exit(1);
}
await import('../node_modules/vite/bin/vite.js');

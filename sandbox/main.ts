/*
 * Starts the sandbox server on `PORT`, or 8080, and prints its address; if that fails, the process
 * exits with code 1.
 */
import './server/setBuildConstants';
import { desktopPagePath } from '../tools/page';
import { prepareSearch } from './search/searchPlaces';
import { serveApp } from './server/serveApp';

const port = Number(process.env.PORT ?? 8080);

prepareSearch();

try {
  // An empty `HOST` counts as unset.
  const { url } = await serveApp(port, { host: process.env.HOST || undefined });
  console.log(
    `\n  Kovra runs at ${url}\n  With the layouts for desktops: ${url}${desktopPagePath}\n  The weather it shows is made up.\n`,
  );
} catch (error) {
  const busy = (error as NodeJS.ErrnoException).code === 'EADDRINUSE';
  console.error(busy ? `Port ${port} is in use. Set PORT to another one.` : error);
  process.exit(1);
}

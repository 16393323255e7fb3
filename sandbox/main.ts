import './setBuildConstants';
import { serveApp } from './serveApp';

const port = Number(process.env.PORT ?? 8080);

try {
  const { url } = await serveApp(port);
  console.log(`\n  Kovra runs at ${url}\n  The weather it shows is made up.\n`);
} catch (error) {
  const busy = (error as NodeJS.ErrnoException).code === 'EADDRINUSE';
  console.error(busy ? `Port ${port} is in use. Set PORT to another one.` : error);
  process.exit(1);
}

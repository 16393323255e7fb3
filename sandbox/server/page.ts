import type { Answer } from './routes';

/**
 * A small web page of a server role. `title` and `content` are markup, so nothing that a user typed may stand in them.
 * It names itself to nobody: its address may hold what a user is known by.
 */
export function page(title: string, content: string, status = 200): Answer {
  return {
    status,
    type: 'text/html; charset=utf-8',
    body: `<!doctype html>
<html lang="en">
  <meta charset="utf-8" />
  <meta name="viewport" content="width=device-width" />
  <meta name="referrer" content="no-referrer" />
  <title>${title}</title>
  <style>
    body { max-width: 26rem; margin: 3rem auto; padding: 0 1.5rem; font: 1rem/1.5 system-ui, sans-serif; color: #333; }
    h1 { font-size: 1.4rem; }
    button { padding: 0.7rem 1.4rem; border: 0; border-radius: 2rem; background: #9d0300; color: #fff; font: inherit; }
  </style>
  <h1>${title}</h1>
  ${content}
</html>`,
  };
}

/*
 * Draws weather pictures and videos from the view named in the address, and imitates the video and
 * post networks that articles embed. `readView` turns the name into an order or answers 404; a
 * worker draws it, and one store, shared by pictures and videos, is asked for the result first.
 * Faces, the player page and the post script are plain text made without a worker.
 */
import { createTileStore } from '../../maps/tileStore';
import type { Field, FieldOrder } from '../../news/drawField';
import { RequestError, type Answer, type Role } from '../../server/routes';
import { hashNumber } from '../../world/noise';
import { runInWorker } from '../../world/runInWorker';
import { hourMs } from '../../world/atmosphere/systems';

/**
 * Coordinates need exactly two decimals and the hours six digits. A file suffix is accepted and
 * ignored.
 */
const viewPattern = /^(wind|pressure|rain|temperature),(-?\d\d?\.\d\d),(-?1?\d?\d\.\d\d),(\d{6})(?:\.\w+)?$/;
const fullWidth = 1200;
const maxAgeSeconds = 86_400;

/** Reads `<field>,<lat>,<lon>,<hours since the epoch>`. */
function readView(text: string, width: number): FieldOrder {
  // Without a match all the parts are undefined, so testing `field` is enough.
  const [, field, lat, lon, hours] = viewPattern.exec(text) ?? [];
  if (!field) throw new RequestError(404, `There is no view "${text}"`);
  return { field: field as Field, lat: Number(lat), lon: Number(lon), ts: Number(hours) * hourMs, width };
}

/**
 * Runs in the article's page and reaches the posts that are there at that moment.
 */
const postScript = `for (const post of document.querySelectorAll('blockquote.twitter-tweet')) {
  post.style.cssText = 'margin: 0; padding: 14px 16px; border: 1px solid #425364; border-radius: 12px; background: #15202b';
  post.insertAdjacentHTML('afterbegin', '<b>Sample network</b> <span style="color: #8b98a5">· made up</span>');
}`;

/** Pictures and videos of articles, their authors' faces, and the two networks that articles embed. */
export const articleMedia: Role = () => {
  const getFile = createTileStore(24 * 1024 * 1024);

  async function servePicture(view: string, wantedWidth: number): Promise<Answer> {
    // A missing or unreadable width becomes 1200; others are rounded and held between 100 and
    // 1200, so 50 gives 100.
    const order = readView(view, Math.min(Math.max(Math.round(wantedWidth) || fullWidth, 100), fullWidth));
    const draw = () => runInWorker('drawFieldPicture', Math.round(order.lon), order);
    // The key is the order and not the address, so a view with and without a suffix, or a poster
    // and the same view at `w=480`, share one picture.
    return { body: await getFile(JSON.stringify(order), draw), type: 'image/jpeg', maxAgeSeconds };
  }

  return {
    'GET /weather-pictures/:view': ({ params, query }) => servePicture(params.view!, Number(query.get('w'))),
    'GET /weather-videos/:view': async ({ params, path }) => {
      const order = readView(params.view!, 640);
      // The key is the path, which is enough because the width is fixed.
      const body = await getFile(path, () => runInWorker('drawFieldVideo', 3, order));
      return { body, type: 'video/webm', maxAgeSeconds };
    },
    'GET /avatars/:name': ({ params }) => {
      // The first letter of any script, or `?` if the name has none. The colour follows from it
      // alone, so names with the same initial look alike.
      const initial = /\p{L}/u.exec(params.name!)?.[0] ?? '?';
      const hue = Math.round(360 * hashNumber(initial.charCodeAt(0)));
      const body = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 32 32"><path d="M0 0h32v32H0z" fill="hsl(${hue} 42% 42%)"/>
        <text x="16" y="22" fill="#fff" font-family="system-ui, sans-serif" font-size="16" font-weight="600" text-anchor="middle">${initial}</text></svg>`;
      return { body, type: 'image/svg+xml', maxAgeSeconds };
    },

    'GET /video-network/vi/:view/maxresdefault.jpg': ({ params }) => servePicture(params.view!, 480),
    'GET /video-network/embed/:view': ({ params }) => {
      // Called just for its 404: the view goes into the markup below and must have matched the
      // pattern by then. Nothing is drawn, so the width does not matter.
      readView(params.view!, 0);
      // The addresses are relative to `video-network/embed/`: two levels up is the role's root,
      // one level up the network's own `vi/`.
      const body = `<!doctype html><html lang="en"><title>Sample video network</title><body style="margin: 0; background: #000">
        <video src="../../weather-videos/${params.view}.webm" poster="../vi/${params.view}/maxresdefault.jpg" preload="none"
          controls loop style="display: block; width: 100%; height: 100vh; object-fit: cover"></video>`;
      return { body, type: 'text/html; charset=utf-8' };
    },
    'GET /post-network/widgets.js': () => ({ body: postScript, type: 'text/javascript; charset=utf-8' }),
  };
};

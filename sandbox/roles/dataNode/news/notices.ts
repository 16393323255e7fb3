/*
 * Answers what the app asks for at startup, partly from two flags held in memory. A PUT that
 * passes the origin check replaces both flags, and the release and article routes read them anew
 * on each request, so a change shows in the next answer. The promotion ignores the flags and
 * builds its picture from the first listed storm and the current hour.
 */
import { leadSlot, toArticleId, whatsNewSlot, writeArticle } from '../../../news/writeArticle';
import { requireOwnOrigin } from '../../../server/origins';
import type { Role } from '../../../server/routes';
import { dayMs } from '../../../sky/frameTimes';
import { hourMs } from '../../../world/atmosphere/systems';
import { listStorms } from '../../../hazards/storms';
import { getSandboxAddress } from './articles';

/** News: what the app looks for when it starts. */
export const notices: Role = ({ now }) => {
  let told = { obsolete: false, whatsNew: false };

  return {
    /** Takes `{"obsolete": true}` for a much newer app, `{"whatsNew": true}` for an article that opens by itself. */
    'PUT /notices': (request) => {
      requireOwnOrigin(request.headers);
      const { obsolete, whatsNew } = request.json<Partial<typeof told>>();
      // Both flags are replaced together and only a literal true sets one, so `{"obsolete": true}`
      // also switches whatsNew off.
      told = { obsolete: obsolete === true, whatsNew: whatsNew === true };
      return { body: told };
    },
    'GET /services/releases/:platform/last-major': () => ({
      body: { majorVersion: told.obsolete ? 52 : 51, releasedAt: new Date(now() - 45 * dayMs).toISOString() },
    }),
    'GET /articles/startup/article': async (request) => {
      const id = toArticleId(now(), told.whatsNew ? whatsNewSlot : leadSlot);
      return { body: { ...(await writeArticle(id, getSandboxAddress(request))), content: undefined } };
    },
    'GET /articles/startup/promotion': (request) => {
      const sandbox = getSandboxAddress(request);
      // With no storm listed, the defaults give the picture a place to show.
      const { lat = 15, lon = 170 } = listStorms(now()).storms[0] ?? {};
      // The count of whole hours keeps the picture's address the same within an hour and changes
      // it with the next one.
      const view = `wind,${lat.toFixed(2)},${lon.toFixed(2)},${Math.floor(now() / hourMs)}`;
      const content = `<img src="${sandbox}/media/weather-pictures/${view}.jpg?w=300" alt="">
        <h3>Follow every tropical storm</h3>
        <p>Tracks, cones and the forecasts of several models, in the hurricane tracker.</p>`;
      return {
        body: { id: 'storm-tracker', type: 'html', content, targetUrl: `${sandbox}/web-site/hurricanes` },
      };
    },
  };
};

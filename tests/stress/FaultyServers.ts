import type { Page, Request, Route } from 'playwright';
import type { Dice } from './dice';
import { plantInAnswer } from './plantedMarkup';

/** Without wrong answers, which the page may believe and keep. */
export const outages = ['failing', 'stalling', 'cutting off', 'offline'] as const;
export const troubles = [...outages, 'rubbish', 'misshapen'] as const;
export const plantings = ['prose', 'some', 'all'] as const;

export type Trouble = (typeof troubles)[number] | (typeof plantings)[number];

/** The sample back end breaks off in the middle of its answer to a request with this in its query. */
export const cutOffMark = 'cutOff=1';

const rubbish = [
  { contentType: 'text/html', body: '<html>Sign in to this network</html>' },
  ...['', '?%&{]', 'null', '{}', '[]', '[null]', '[{}]', '"text"', '7'].map((body) => ({
    contentType: 'application/json',
    body,
  })),
];

/** Loses or confounds a few of the fields, wherever in the answer they stand. */
function misshape(json: string, dice: Dice): string {
  return JSON.stringify(JSON.parse(json), (key, value: unknown) => {
    const field = dice.for(key);
    return key && field.next() < 0.08 ? field.pick([undefined, null, '', 'text', -1, [], {}]) : value;
  });
}

const isPicture = (url: string) =>
  /\.(png|jpe?g|webp|pbf|mp4)(\?|$)|\/sandbox\/(tiles|weather-images)\//.test(url);

/** Stands between one page and the servers. */
export class FaultyServers {
  readonly counts = new Map<Trouble, number>();
  /** The addresses of what the page has asked to delete, its session among it. */
  readonly deletions: string[] = [];
  /** What went wrong last, for the report. */
  readonly latest: string[] = [];
  private spell: { trouble: Trouble; share: number; dice: Dice; concerned: RegExp } | undefined;
  private readonly underWay = new Set<Request>();
  private readonly stalled: ((staysSilent: boolean) => void)[] = [];

  async attach(page: Page): Promise<void> {
    page.on('request', (request) => {
      if (request.method() === 'DELETE' || request.url().includes('/logout'))
        this.deletions.push(request.url());
      const isAwaited = ['fetch', 'script', 'stylesheet'].includes(request.resourceType());
      if (isAwaited && !isPicture(request.url())) this.underWay.add(request);
    });
    page.on('requestfinished', (request) => this.underWay.delete(request));
    page.on('requestfailed', (request) => this.underWay.delete(request));
    page.on('domcontentloaded', () => this.underWay.clear());
    // The page may have gone, or have given up the request.
    await page.route(/\/sandbox\//, (route) => this.answer(route).catch(() => route.abort().catch(() => {})));
  }

  /** Whether code or data is on its way; pictures and what is stalled do not count. */
  get isBusy(): boolean {
    return this.underWay.size > 0;
  }

  /** From now on that share of the addresses goes wrong, each always in the same way. */
  begin(trouble: Trouble, share: number, dice: Dice, concerned = /^/): void {
    this.spell = { trouble, share, dice, concerned };
    this.latest.length = 0;
  }

  /** What was stalled goes on or breaks off; with `staysSilent` data never comes, and the app must give up by itself. */
  recover(staysSilent = false): void {
    this.spell = undefined;
    for (const release of this.stalled.splice(0)) release(staysSilent);
  }

  private async answer(route: Route): Promise<void> {
    const request = route.request();
    const url = request.url();
    if (request.isNavigationRequest() && !request.frame().parentFrame())
      return route.fulfill({ status: 204 });
    if (!this.spell?.concerned.test(url)) return route.continue();
    const { trouble, share } = this.spell;
    const { pathname } = new URL(url);
    const dice = this.spell.dice.for(request.method() + pathname.replace(/[\da-f-]{32,}/g, ''));
    if (trouble !== 'offline' && dice.next() >= share) return route.continue();
    const count = (how = '') => {
      this.counts.set(trouble, (this.counts.get(trouble) ?? 0) + 1);
      if (!isPicture(url)) this.latest.push(`${request.method()} ${pathname.slice(8, 90)} ${how}`);
    };

    switch (trouble) {
      case 'offline':
        count();
        return route.abort('internetdisconnected');
      case 'failing':
        count();
        return route.fulfill({ status: dice.pick([500, 503, 429]) });
      case 'cutting off':
        count();
        return route.continue({ url: `${url}${url.includes('?') ? '&' : '?'}${cutOffMark}` });
      case 'rubbish': {
        const answer = dice.pick(rubbish);
        count(answer.body);
        return route.fulfill(answer);
      }
      case 'stalling': {
        count();
        this.underWay.delete(request);
        const staysSilent = await new Promise((release) => this.stalled.push(release));
        if (staysSilent && request.resourceType() === 'fetch') return;
        return dice.next() < 0.5 ? route.continue() : route.abort('timedout');
      }
    }

    if (request.resourceType() !== 'fetch' || /\.(png|jpe?g|webp|pbf)$/.test(pathname))
      return route.continue();
    const response = await route.fetch();
    const json = response.headers()['content-type']?.includes('json') && (await response.text());
    if (!json) return route.fulfill({ response });
    count();
    const body = trouble === 'misshapen' ? misshape(json, dice) : plantInAnswer(json, trouble, dice);
    return route.fulfill({ status: response.status(), contentType: 'application/json', body });
  }
}

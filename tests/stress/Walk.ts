import { setTimeout as wait } from 'node:timers/promises';
import type { Page } from 'playwright';
import type * as core from '../../core/index';
import { watchLeftovers } from '../support/countLeftovers';
import { openApp, screens, waitUntilDrawn, type OpenedApp } from '../support/openApp';
import { createUser, signedInAs, type TestUser } from '../support/signIn';
import { chooseAction } from './act';
import { findDifferences, findRemains } from './compareSights';
import type { Dice } from './dice';
import { FaultyServers, type Trouble } from './FaultyServers';
import { markup, plantedFiles, watchPlanted } from './plantedMarkup';
import { countHoldings, isMoving, listControls, listShown, listStrayWindows } from './readPage';
import { keepDrawings, readSight } from './readSight';
import type { FixedDay } from './serveOnFixedDay';
import type { Pair, Stop } from './stops';

declare const K: typeof core;

export interface Walker {
  screen: keyof typeof screens;
  user: 'member' | 'guest' | 'newcomer';
}

export interface Visit {
  stop: Stop;
  actions: number;
  trouble?: Trouble;
  /** Of the addresses, the share that has the trouble. */
  share: number;
  /** The trouble begins before this action; at 0 the screen opens in it. */
  troubleFrom: number;
  /** The app starts anew, by the stop's link. */
  restarts: boolean;
  /** Waits for nothing between the actions, which makes races but no path that repeats itself. */
  isHasty: boolean;
  /** What was stalled is never answered, which takes long to wait for. */
  staysSilent: boolean;
}

/** Longer than the app waits for a silent server. */
const patienceMs = 75_000;
const pollMs = 250;

/** The page has been loaded again, by the walk or by the app. */
const isReload = (error: unknown) => /context was destroyed|navigat|K is not defined/i.test(String(error));

/** The browser never confirms a finger's move if the page is loaded again at that moment. */
async function orReload(page: Page, input: Promise<unknown>): Promise<void> {
  let onReload = () => {};
  const reload = new Promise<void>((done) => page.once('domcontentloaded', (onReload = () => done())));
  await Promise.race([input, reload]).finally(() => page.off('domcontentloaded', onReload));
}

/**
 * An error that only the last net has caught: that of the bus, of the windows, of the components or of the GPU. That a
 * closing pane's value is read once more costs nothing.
 */
const isCaughtMistake = (text: string) =>
  /Failed to (mount|call)|onopen method|WebGL: |svelte\.dev\/e\/(?!derived_inert)/.test(text);

/** As a tap would; with `hours` from the same part of the map each time, and so long after the forecast's begin. */
const choose = (page: Page, stop: Stop, hours?: number) =>
  page.evaluate(
    async ([{ link, open, overlay, pois }, hours]) => {
      if (hours) {
        K.map.map.setView([46.9, 7.4], 7, { animate: false });
        await K.store.set('timestamp', K.store.get('calendar')!.start + hours * 3_600_000);
      }
      const route = link && (await K.router.resolveRoute(link, 'url'));
      if (route) K.broadcast.emit('rqstOpen', route.ident, route.params);
      if (open) K.broadcast.emit('rqstOpen', open[0], open[1] as never);
      if (overlay) K.overlays[overlay as 'wind'].onClick();
      if (pois) K.store.set('pois', pois as 'favs');
    },
    [stop, hours] as const,
  );

/** The user turns to the app again. */
const comeBack = (page: Page) =>
  page.evaluate(() => {
    for (const isShown of [false, true]) void K.store.set('visibility', isShown);
  });

/** What a page says while it loads belongs to nothing that was chosen. */
async function waitUntilLoaded(page: Page): Promise<void> {
  const end = Date.now() + patienceMs;
  const isLoading = async () => (await isMoving(page)) || (await listShown(page, 'loaders')).length > 0;
  while ((await isLoading()) && Date.now() < end) await wait(pollMs);
}

const closeEverything = (page: Page) =>
  page.evaluate(() => {
    for (const dialog of document.querySelectorAll('dialog')) dialog.close();
    K.broadcast.emit('globeClose');
    K.store.set('pois', 'empty');
    K.store.set('particlesAnim', 'off');
    K.store.set('isolinesOn', false);
    K.overlays.wind.onClick();
    const stays = ['mobile-calendar', 'progress-bar', 'gl-particles', 'isolines', 'poi-libs', 'onboarding'];
    // Else the screens that were left come back.
    K.pluginsCtrl.closeAllPlugins();
    for (const { ident, isOpenOrOpening } of Object.values(K.plugins)) {
      if (isOpenOrOpening && !stays.includes(ident)) K.broadcast.emit('rqstClose', ident);
    }
    K.map.map.setView([46.9, 7.4], 7, { animate: false });
  });

/** One user on one device, who does anything; notes what the app must never do. */
export class Walk {
  /** Each with the way that led to it first. */
  readonly findings = new Map<string, string>();
  readonly screensReached = new Set<string>();
  readonly servers = new FaultyServers();
  actionCount = 0;
  private app!: OpenedApp;
  private user: TestUser | undefined;
  private trail: string[] = [];
  /** What the page held when it last stood at home, since it was loaded. */
  private holdings: Record<string, number>[] = [];
  private readonly made = new Set<string>();

  constructor(
    private readonly day: FixedDay,
    private readonly walker: Walker,
  ) {}

  /** Few pixels, for the maps are drawn in software. */
  private get context() {
    return { baseURL: this.day.url, deviceScaleFactor: 0.5, timezoneId: 'Europe/Zurich' };
  }

  private get page(): Page {
    return this.app.page;
  }

  private get address(): string {
    return this.day.url + (this.walker.screen === 'desktop' ? '/desktop.html' : '/');
  }

  private readonly prepare = async (page: Page): Promise<void> => {
    await Promise.all([this.day.setClockOf(page), keepDrawings(page)]);
    // Links to the outside stay without an answer.
    await page.route(
      (url) => url.origin !== this.day.url,
      (route) => route.fulfill({ status: 204 }),
    );
  };

  async start(dice: Dice): Promise<void> {
    const { screen, user } = this.walker;
    if (user === 'member') this.user = await createUser('team.example', this.day.url);
    const prepare = async (page: Page) => {
      await Promise.all([this.prepare(page), watchLeftovers(page), this.servers.attach(page)]);
      await watchPlanted(page, (what) => this.note(`Planted markup: ${what}`));
      if (this.user) await signedInAs(this.user)(page);
      page.on('popup', (popup) => void popup.close().catch(() => {}));
      page.on('dialog', (dialog) => void dialog.accept().catch(() => {}));
      page.on('filechooser', (chooser) => void chooser.setFiles(dice.pick(plantedFiles)).catch(() => {}));
      page.on('domcontentloaded', () => (this.holdings = []));
      page.on('pageerror', (error) => this.note(`Uncaught ${error.stack || error.message}`));
      page.on(
        'console',
        (message) => isCaughtMistake(message.text()) && this.note(`Caught ${message.text()}`),
      );
    };
    this.app = await openApp('/', screen, prepare, {
      firstRun: user === 'newcomer',
      greeting: true,
      context: this.context,
    });
    // A swipe may lead back, where the blank page was.
    await (await this.page.context().newCDPSession(this.page)).send('Page.resetNavigationHistory');
    await this.settle();
    await this.checkCollections();
  }

  /** Yields what is found of markup that is let into the page on purpose, and forgets it. */
  async tryDetection(): Promise<string[]> {
    const known = new Set(this.findings.keys());
    await this.page.evaluate(async (html) => {
      const holder = Object.assign(document.createElement('p'), { innerHTML: html });
      const hasRun = new Promise((done) => holder.querySelector('img')!.addEventListener('error', done));
      document.body.append(holder);
      await hasRun;
      holder.remove();
    }, markup);
    await this.settle();
    return [...this.findings.keys()].filter(
      (finding) => !known.has(finding) && this.findings.delete(finding),
    );
  }

  close = (): Promise<void> => this.app.close();

  async visit(
    { stop, actions, trouble, share, troubleFrom, restarts, isHasty, staysSilent }: Visit,
    dice: Dice,
  ): Promise<void> {
    this.trail = [`${restarts ? 'start at' : 'open'} ${stop.name}`];
    const beginTrouble = (step: number) => {
      if (!trouble || step !== troubleFrom) return;
      this.servers.begin(trouble, share, dice.for('servers'));
      this.trail.push(`servers: ${trouble}`);
    };
    const before = (await this.ask(listControls)).screens;
    beginTrouble(0);
    await this.goTo(stop, restarts || stop.link === '');
    await this.settle();
    for (let step = 1; step <= actions; step++) {
      beginTrouble(step);
      const stepDice = dice.for(step);
      if (stepDice.next() < 0.5 && (await this.hasNothingOpen(before))) {
        await this.goTo(stop, false);
        if (!isHasty) await this.settle();
      }
      const { controls, screens } = await (isHasty ? this.ask(listControls) : this.listSteadyControls());
      for (const screen of screens) this.screensReached.add(screen);
      const ofNewScreens = controls.filter(({ screen }) => screen && !before.includes(screen));
      const choice = ofNewScreens.length && stepDice.next() < 0.85 ? ofNewScreens : controls;
      const [control = { screen: '', name: 'nothing', kind: 'button', x: 100, y: 100 } as const] =
        stepDice.shuffle(choice, ({ name }) => name);
      const [description, perform] = chooseAction(
        this.page,
        this.walker.screen !== 'desktop',
        control,
        stepDice,
      );
      this.trail.push(description);
      await this.ask((page) => orReload(page, perform()));
      this.actionCount += 1;
      if (!isHasty) await this.settle();
    }
    this.servers.recover(staysSilent);
    this.trail.push('servers: well');
    await this.checkRecovery(stop.leadsNowhere ? undefined : trouble);
    await this.goHome();
  }

  /**
   * Goes from one thing to another of its kind while the servers fail, and so does a fresh page whose servers are well:
   * nothing of the first may stand there as if it belonged to the second, and in the end both pages look the same.
   */
  async compare([former, latest]: Pair, trouble: Trouble, share: number, dice: Dice): Promise<void> {
    // What the user has chosen for a while only, or a server's wrong answer, would be missing on the fresh page.
    await this.goTo({ name: 'start', link: '' }, true);
    await this.goHome();
    this.trail = [`open ${former.name}`];
    const fresh = await this.openFreshPage();
    // The user may have chosen another layer for the start.
    await closeEverything(fresh.page);
    const chooseOnBoth = async (stop: Stop, hours: number) => {
      await Promise.all([this.page, fresh.page].map((page) => choose(page, stop, hours)));
      await this.settle();
    };
    const readBoth = () => Promise.all([readSight(this.page), readSight(fresh.page)]);
    await chooseOnBoth(former, 30);
    await waitUntilLoaded(fresh.page);
    const before = await readSight(fresh.page);
    this.servers.begin(trouble, share, dice);
    this.trail.push(`servers: ${trouble}`, `open ${latest.name}`);
    await chooseOnBoth(latest, 54);
    await this.expectNone('Untrue', async () => findRemains(before, ...(await readBoth())), fresh.page);
    this.servers.recover();
    this.trail.push('servers: well');
    await this.checkRecovery();
    await Promise.all([this.ask(comeBack), comeBack(fresh.page)]);
    await this.expectNone(
      'Unlike a fresh page',
      async () => findDifferences(...(await readBoth())),
      fresh.page,
    );
    await fresh.close();
    await this.goHome();
  }

  /** After a new start, the units are as chosen, the device has what the account has, and the account all that was not deleted. */
  async checkNothingIsLost(): Promise<void> {
    this.trail = ['the last start'];
    const readUnits = (page: Page) =>
      page.evaluate(() =>
        Object.entries(localStorage)
          .filter(([key]) => /^settings_metric_[a-z]+$/.test(key))
          .map(String),
      );
    const chosen = await this.ask(readUnits);
    await this.goTo({ name: 'start', link: '' }, true);
    await this.settle();
    await this.checkCollections();
    const kept = await this.ask(readUnits);
    for (const unit of chosen) if (!kept.includes(unit)) this.note(`Lost: ${unit}`);
    await this.expectNone('Device and account differ', async (page) => {
      const { here, there } = await this.readCollections(page);
      const differing = [
        ...here.filter((id) => !there.includes(id)),
        ...there.filter((id) => !here.includes(id)),
      ];
      // What only a hostile answer has named was never the user's; nobody can tell it from the item that it stands for.
      return differing.filter((id) => !id.includes(markup) && !here.includes(id + markup));
    });
  }

  /** What comes by a timer is waited for too, so that the same choice is made each time. */
  private async listSteadyControls(): ReturnType<typeof listControls> {
    const end = Date.now() + 5000;
    for (let before = ''; ; await wait(250)) {
      const found = await this.ask(listControls);
      const names = found.controls.map(({ name }) => name).join();
      if ((names === before && !this.servers.isBusy) || Date.now() > end) return found;
      before = names;
    }
  }

  private async hasNothingOpen(ofHome: string[]): Promise<boolean> {
    return (await this.ask(listControls)).screens.every((screen) => ofHome.includes(screen));
  }

  private note(finding: string): void {
    const text = finding.replaceAll(this.day.url, '').split('\n').slice(0, 5).join('\n').slice(0, 700);
    if (this.findings.has(text)) return;
    const way = [...this.trail, ...[...new Set(this.servers.latest)].slice(-8)].join(' | ');
    this.findings.set(text, way);
    // A long run tells at once.
    if (process.env.STRESS_ACTIONS) process.stdout.write(`${this.actionCount} ${text}\n  ${way}\n`);
  }

  /** The app may load itself again at any moment, as it does for another language. */
  private async ask<Answer>(question: (page: Page) => Promise<Answer>): Promise<Answer> {
    const hasStarted = () => 'K' in window && 'store' in K && Boolean(K.map.map);
    for (;;) {
      try {
        return await question(this.page);
      } catch (error) {
        if (!isReload(error) && (await this.page.evaluate(hasStarted).catch(() => false))) throw error;
        await this.page.waitForFunction(hasStarted, undefined, { polling: 100 });
      }
    }
  }

  /** A radar that plays never comes to rest, so this gives up. */
  private async settle(): Promise<void> {
    const end = Date.now() + 10_000;
    while (((await this.ask(isMoving)) || this.servers.isBusy) && Date.now() < end) await wait(30);
  }

  /** Keeps pictures of what is found beside that of another page. */
  private async expectNone(
    what: string,
    list: (page: Page) => Promise<string[]>,
    other?: Page,
  ): Promise<void> {
    const listNew = async () =>
      (await this.ask(list)).filter((item) => !this.findings.has(`${what}: ${item}`));
    let remaining = await listNew();
    // To look at two pages takes long.
    const pauseMs = other ? 4 * pollMs : pollMs;
    // A page that has to wait for the processor gets more time.
    for (let waitedMs = 0; remaining.length && waitedMs < patienceMs; waitedMs += pauseMs) {
      await wait(pauseMs);
      remaining = await listNew();
    }
    if (remaining.length && other) {
      const path = `.cache/test-results/${this.walker.screen}-${this.walker.user}-${this.findings.size}`;
      this.trail.push(`pictures: ${path}-*.png`);
      for (const [name, page] of Object.entries({ shown: this.page, fresh: other })) {
        this.trail.push(`${name}: ${(await readSight(page)).choice}`);
        await page.screenshot({ path: `${path}-${name}.png`, scale: 'css', timeout: 15_000 }).catch(() => {});
      }
    }
    for (const item of remaining) this.note(`${what}: ${item}`);
  }

  private async goTo(stop: Stop, restarts: boolean): Promise<void> {
    if (restarts) {
      const started = this.page.waitForEvent('domcontentloaded');
      await this.page.evaluate(
        (address) => {
          history.replaceState(null, '', address);
          location.reload();
        },
        `${this.address}#${stop.link ?? ''}`,
      );
      await started;
      await this.settle();
      if (stop.link) return;
    }
    await this.ask((page) => choose(page, stop));
  }

  /** On the same device and at the same address, but with servers that are always well. */
  private async openFreshPage(): Promise<OpenedApp> {
    const storageState = await this.page.context().storageState({ indexedDB: true });
    const { hash } = new URL(this.page.url());
    const context = { ...this.context, storageState };
    const fresh = await openApp(`/${hash}`, this.walker.screen, this.prepare, { context });
    await waitUntilDrawn(fresh);
    return fresh;
  }

  /** With the servers well again no loader stays, and trying again helps. */
  private async checkRecovery(trouble?: Trouble): Promise<void> {
    await this.settle();
    await this.expectNone('Loads for ever', (page) => listShown(page, 'loaders'));
    // What was asked for may be named by a spoilt answer, and then there is no such thing.
    if (!trouble || ['misshapen', 'prose', 'some', 'all'].includes(trouble)) return;
    await this.expectNone('Does not come back', async (page) => {
      const failures = await listShown(page, 'failures');
      if (!failures.length) return failures;
      await page.evaluate(() =>
        document.querySelectorAll<HTMLElement>('.load-failure button').forEach((retry) => retry.click()),
      );
      await this.settle();
      return failures;
    });
  }

  /** Closes everything. What grows from one time to the next, and again, has been left behind. */
  private async goHome(): Promise<void> {
    // A browser refuses to change the size of a window that fills the screen.
    await this.ask((page) =>
      page.evaluate(async () => void (document.fullscreenElement && (await document.exitFullscreen()))),
    );
    await this.page.setViewportSize(screens[this.walker.screen].viewport);
    await this.ask(closeEverything);
    await this.settle();
    await this.expectNone('Left behind', listStrayWindows);
    const holdings = await this.ask(countHoldings);
    const history = (this.holdings = [...this.holdings, holdings]);
    for (const name of Object.keys(holdings)) {
      // The least from each time on: what was only slow to go does not count.
      const floors = history
        .slice(0, -1)
        .map((_, from) => Math.min(...history.slice(from).map((held) => held[name] ?? 0)));
      if (new Set(floors).size > 3) this.note(`Piles up: ${name}`);
    }
    await this.checkCollections();
    await this.checkSession();
  }

  /** A member is signed out only by their own wish, and then goes on as a new one. */
  private async checkSession(): Promise<void> {
    if (!this.user || (await this.ask((page) => page.evaluate(() => K.user.isLoggedIn())))) return;
    if (
      !this.servers.deletions.splice(0).some((url) => url.includes('/logout')) &&
      !/delete-info|debug/.test(this.trail.join())
    )
      this.note('Signed out');
    this.user = await createUser('team.example', this.day.url);
    this.made.clear();
    await this.page.evaluate(({ info, token, authHash }) => {
      for (const [key, value] of Object.entries({ user: info, userToken: token, authHash })) {
        localStorage.setItem(`settings_${key}`, JSON.stringify(value));
      }
    }, this.user);
    await this.goTo({ name: 'start', link: '' }, true);
  }

  /** The ids of favourites and alerts on the device and on the account, of whoever is signed in. */
  private async readCollections(page: Page): Promise<{ here: string[]; there: string[] }> {
    const here = await page.evaluate(async () => {
      if (!K.store.get('user')) return undefined;
      const { userFavsIdb, userAlertsIdb } = K.idbInstances;
      const lists = await Promise.all([userFavsIdb.getAll(), userAlertsIdb.getAll()]);
      return lists.flatMap((items, index) =>
        items.map(({ id }) => `${index ? 'alerts' : 'favs'}/${String(id)}`),
      );
    });
    const there: string[] = [];
    for (const name of this.user ? ['favs', 'alerts'] : []) {
      const answer = await page.request.get(
        `${this.day.url}/sandbox/data-node/users/v1/data/${name}?token2=${this.user!.token}`,
      );
      // Signing out ends the session.
      if (!answer.ok()) return { here: [], there: [] };
      const items = answer.status() === 204 ? [] : ((await answer.json()) as { id: string }[]);
      there.push(...items.map(({ id }) => `${name}/${id}`));
    }
    return { here: this.user && here ? here : there, there };
  }

  private async checkCollections(): Promise<void> {
    const { there } = await this.ask((page) => this.readCollections(page));
    if (!there.length) return;
    for (const id of there) this.made.add(id);
    for (const id of this.made) {
      if (!there.includes(id) && !this.servers.deletions.some((url) => url.includes(id)))
        this.note(`Lost: ${id}`);
    }
  }
}

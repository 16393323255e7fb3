import { isDeepStrictEqual } from 'node:util';
import type { Page } from 'playwright';
import { inject, type ExpectStatic } from 'vitest';
import type * as core from '../../core/index';
import { openApp, screens, waitUntilDrawn, type OpenedApp } from '../support/openApp';
import { setFaults } from '../support/setFaults';
import { createUser, signedInAs, type TestUser } from '../support/signIn';
import { readCollection } from '../support/userData';
import type { Dice } from './dice';

declare const K: typeof core;

type Screen = 'rplanner' | 'distance' | 'uploader';
type StepName = keyof RouteWalk['steps'];

/** How the route in a tab's planner belongs to a favourite, from which it was opened or as which it was saved. */
interface Link {
  id: string;
  /** What the user changes goes there. */
  isTied: boolean;
  /** It is one of the device's, too. Others there may only look like it, once it was changed. */
  isOwn: boolean;
  isChanged?: boolean;
}

/** Positions of a route, as a text with any number of decimals has them. */
const readPositions = (coords: string) => coords.split(/[,;]/).map(Number);

/** The measuring tool tells its path with two decimals only. */
const isSame = (a: string, b: string): boolean => {
  const [left, right] = [readPositions(a), readPositions(b)];
  return left.length === right.length && left.every((value, i) => Math.abs(value - right[i]!) < 0.006);
};

/** A drawn route needs a mouse, a measured path a finger. */
const absentSteps = { phone: ['draw', 'rightClick'], desktop: ['measure', 'plan'] };

const readCoords = (route: unknown) => String(route).split('/')[1] ?? '';

async function signInElsewhere(user: TestUser): Promise<TestUser> {
  const { email, password } = user;
  const body = JSON.stringify({ email, password });
  const answer = await fetch(`${inject('appUrl')}/sandbox/account/api/login`, { method: 'POST', body });
  const { userInfo } = (await answer.json()) as { userInfo: { token: string } };
  return { ...user, token: userInfo.token };
}

/**
 * One user with two tabs, who draws, measures, saves and opens routes. Holds what the user has, as their steps have made it:
 * a step may change what it shows, and nothing else.
 */
export class RouteWalk {
  readonly findings: string[] = [];
  private readonly trail: string[] = [];
  private readonly tabs: Page[] = [];
  /** What the latest step has led to. */
  private wanted?: { step: StepName; page: Page };
  /** On the device. */
  private own: string[] = [];
  /** In the account: the points by the favourite's id. */
  private saved: Record<string, string> = {};
  private readonly links = new Map<Page, Link>();
  private track = '';
  private isSignedIn = true;

  private constructor(
    private readonly app: OpenedApp,
    private readonly user: TestUser,
    /** The same, in a session that lasts. */
    private readonly reader: TestUser,
    private readonly kind: 'phone' | 'desktop',
    private readonly expect: ExpectStatic,
  ) {}

  static async open(kind: 'phone' | 'desktop', expect: ExpectStatic): Promise<RouteWalk> {
    const user = await createUser();
    const reader = await signInElsewhere(user);
    const context = { deviceScaleFactor: 0.5 };
    const app = await openApp('/#?47.0,8.0,7', kind, signedInAs(user), { context });
    const walk = new RouteWalk(app, user, reader, kind, expect);
    const second = await app.page.context().newPage();
    await second.goto(app.page.url());
    for (const page of [app.page, second]) {
      await waitUntilDrawn({ ...app, page });
      walk.tabs.push(page);
    }
    return walk;
  }

  close = (): Promise<void> => this.app.close();

  /** Takes one step on one of the tabs, each kind once before any other, and looks what it has done to all others. */
  async takeStep(dice: Dice): Promise<void> {
    const page = this.wanted?.page ?? dice.pick(this.tabs);
    await page.bringToFront();
    const needs = await this.findNeeds(page);
    const untried = this.listUntried();
    const step = this.wanted?.step ?? dice.pick(untried.length ? untried : this.listSteps());
    let name = step;
    for (let need; (need = needs[name]) !== true;) name = need;
    this.wanted = name === step ? undefined : { step, page };
    this.trail.push(`${name} in tab ${this.tabs.indexOf(page) + 1}`);
    await this.steps[name](page, dice);
    await this.check();
    await this.checkButton(page);
  }

  /** The kinds of step that the walk has not taken so far. */
  listUntried = (): StepName[] =>
    this.listSteps().filter((step) => !this.trail.some((taken) => taken.startsWith(`${step} `)));

  private listSteps = (): StepName[] =>
    (Object.keys(this.steps) as StepName[]).filter((step) => !absentSteps[this.kind].includes(step));

  /** Whether each kind of step is possible now, or what comes first. */
  private async findNeeds(page: Page): Promise<Record<StepName, true | StepName>> {
    const screen = await this.readScreen(page);
    const hasRoute = (await this.readShown(page)).includes(';');
    const isPlanned = (hasRoute && screen === 'rplanner') || 'openLink';
    const isMeasured = (hasRoute && screen === 'distance') || 'measure';
    const isOpen = Boolean(screen) || 'openLink';
    const isSignedIn = this.isSignedIn || 'signIn';
    const isTied = this.links.get(page)?.isTied || 'openFavourite';
    const hasSaved = Object.keys(this.saved).length > 0 || 'save';
    const join = (first: true | StepName, next: true | StepName) => (first === true ? next : first);
    return {
      openPlanner: true,
      openLink: true,
      openTrack: true,
      measure: true,
      restart: true,
      signIn: !this.isSignedIn || 'signOut',
      signOut: isSignedIn,
      endSession: isSignedIn,
      draw: screen === 'rplanner' || 'openPlanner',
      rightClick: isPlanned,
      reverse: isPlanned,
      chooseView: isPlanned,
      reload: isPlanned,
      save: join(isSignedIn, isTied === true ? 'openLink' : isPlanned),
      openFavourite: join(isSignedIn, hasSaved),
      closeEarly: join(isSignedIn, join(isTied, isPlanned)),
      plan: isMeasured,
      reset: this.kind === 'phone' ? isMeasured : isPlanned,
      leave: isOpen,
      goHome: isOpen,
    };
  }

  /** At the end: whoever removes each route that the planner brings finds all of them. */
  async findAll(): Promise<void> {
    const { page } = this.app;
    // Another route alone would not start it anew.
    await page.goto('about:blank');
    // Only wide windows get the layout with a button that removes a route.
    await page.setViewportSize(screens.desktop.viewport);
    await page.goto(`${inject('appUrl')}/desktop.html`);
    await waitUntilDrawn(this.app);
    const found: string[] = [];
    for (;;) {
      await this.openScreen(page, 'rplanner');
      const shown = await this.readShown(page);
      if (!shown || found.length > this.own.length) break;
      found.push(shown);
      // There is nothing to reset before the second point.
      if (!shown.includes(';')) await page.mouse.click(400, 200);
      await this.resetPlanner(page);
      await this.closeScreen(page, 'rplanner');
    }
    this.compare('in the planner', this.own, found);
  }

  /** By what the user does. */
  readonly steps = {
    openPlanner: async (page: Page) => {
      const isPlanned = (await this.readScreen(page)) === 'rplanner' && (await this.readShown(page));
      await (isPlanned
        ? this.keepRoute(page, () => this.ask(page, 'rplanner'))
        : this.openScreen(page, 'rplanner'));
    },
    /** At another place, while a route is planned. */
    rightClick: (page: Page) =>
      this.keepRoute(page, () => this.ask(page, 'rplanner', { lat: 1, lon: 2, source: 'contextmenu' })),
    reload: (page: Page) =>
      this.keepRoute(page, async () => {
        // The address follows a moment later.
        const shown = await this.readShown(page);
        await page.waitForFunction((coords) => location.hash.includes(coords), shown);
        await page.reload();
        await waitUntilDrawn({ ...this.app, page });
        await page.locator('.distance-icon').first().waitFor();
      }),
    /** Before the account has heard of the last changes. */
    closeEarly: async (page: Page) => {
      const fault = { fault: 'slow', role: 'data-node', path: '/users/v1/data/favs', delayMs: 1200 } as const;
      await setFaults(page, [fault]);
      const reverse = async () => {
        for (let time = 0; time < 3; time++) await this.pressInDetails(page, 'Reverse route');
      };
      await this.change(page, reverse, async () => {
        await this.steps.restart(page);
        await setFaults(page, []);
      });
    },
    openLink: async (page: Page, dice: Dice) => {
      await this.openScreen(page, 'rplanner', { view: 'boat', coords: this.inventRoute(dice) });
    },
    openFavourite: async (page: Page, dice: Dice) => {
      const id = dice.pick(Object.keys(this.saved));
      // As its card does, which is there only once the account has told of it.
      await this.expect.poll(() => page.evaluate((id) => K.userFavs.hasKey(id), id)).toBe(true);
      const route = await page.evaluate(async (id) => {
        const favourite = await K.userFavs.findOne({ id });
        return favourite && 'route' in favourite ? favourite.route : '';
      }, id);
      const [view, coords = ''] = route.split('/');
      await this.openScreen(page, 'rplanner', { view, coords, id });
      if (!isSame(coords, this.saved[id]!)) this.note(`opened ${coords} for ${this.saved[id]}`);
      this.links.set(page, { id, isTied: true, isOwn: this.findOwn(coords) >= 0 });
    },
    /** In the file manager, then in the planner. */
    openTrack: async (page: Page, dice: Dice) => {
      const points = this.inventRoute(dice, 12)
        .split(';')
        .map((point) => point.replace(/(.+),(.+)/, '<rtept lat="$1" lon="$2"/>'));
      await this.leaveAll(page);
      this.track = `<gpx><rte>${points.join('')}</rte></gpx>`;
      await this.openScreen(page, 'uploader');
      const buffer = Buffer.from(this.track);
      await page.setInputFiles('#plugin-uploader [type=file]', {
        name: 'a.gpx',
        mimeType: 'text/xml',
        buffer,
      });
      const button = page.getByRole('button', { name: 'Open in route planner' });
      await this.expect.poll(() => this.readTrack(page)).toBe(this.track);
      if (dice.next() < 0.3) return;
      await button.click();
      await this.expect.poll(() => this.readShown(page)).not.toBe('');
      this.own.push(await this.readShown(page));
      await this.closeScreen(page, 'uploader');
    },
    measure: async (page: Page, dice: Dice) => {
      await this.leaveAll(page);
      const [lat, lon] = readPositions(this.inventRoute(dice)) as [number, number];
      await page.evaluate((place) => K.map.centerMap({ ...place, zoom: 8 }), { lat, lon });
      // The pen would draw while the map is on its way, and a line to itself from a place that is not under it.
      await page.waitForFunction(() => !K.map.map.engineMap.isMoving());
      const place = await page.evaluate(() => K.picker.pickerDot.getLatLon());
      await this.openScreen(page, 'distance', { ...place, source: 'picker' });
      const tool = page.locator('#plugin-distance');
      // Another path may be there, which the user has not put away.
      if (await this.readShown(page)) return;
      await page.evaluate(() => K.map.map.panBy([90, 60], { animate: false }));
      await tool.getByRole('button', { name: 'End measurement' }).click();
      const measured = await this.readShown(page);
      this.own.push(measured);
      // It is kept a moment after the last stroke.
      const isKept = async () => (await this.readKept()).some((coords) => isSame(coords, measured));
      await this.expect.poll(isKept).toBe(true);
    },
    draw: async (page: Page, dice: Dice) => {
      let x = 300 + Math.round(dice.next() * 700);
      const y = 150 + Math.round(dice.next() * 200);
      // A click on a disc, or on a card over the map, adds no waypoint.
      const isBareMap = () =>
        page.evaluate(([x, y]) => document.elementFromPoint(x, y)?.matches('canvas') !== false, [
          x,
          y,
        ] as const);
      while (!(await isBareMap())) x += 30;
      await this.change(page, () => page.mouse.click(x, y));
    },
    reverse: (page: Page) => this.change(page, () => this.pressInDetails(page, 'Reverse route')),
    chooseView: async (page: Page, dice: Dice) => {
      const index = Math.floor(dice.next() * 5);
      if (this.kind === 'phone') await this.press(page, 'Display as');
      await page.locator('#plugin-rplanner .switch__item').nth(index).click();
      if (this.kind === 'phone') await this.press(page, 'Display as');
    },
    save: async (page: Page) => {
      const coords = await this.readShown(page);
      const isNew = await this.pressInDetails(page, 'Save route to favorites');
      if (!isNew) return;
      const findId = () => /\/id:([^?/]+)/.exec(page.url())?.[1] ?? '';
      await this.expect.poll(findId).not.toBe('');
      const id = findId();
      const points = (await this.readSaved())[id] ?? '';
      if (!isSame(points, coords)) this.note(`saved ${points} for ${coords}`);
      this.saved[id] = points;
      const isOwn = this.links.get(page)?.isOwn ?? this.findOwn(coords) >= 0;
      this.links.set(page, { id, isTied: true, isOwn });
    },
    /** With the measured path. */
    plan: async (page: Page) => {
      await page.locator('#plugin-distance').getByRole('button', { name: 'Boat' }).click();
      await page.locator('#plugin-rplanner.open').waitFor();
      this.links.delete(page);
    },
    reset: async (page: Page) => {
      const shown = await this.readShown(page);
      if (this.kind === 'phone')
        await page.locator('#plugin-distance').getByRole('button', { name: 'Reset' }).click();
      else await this.resetPlanner(page);
      if (this.links.get(page)?.isOwn ?? this.findOwn(shown) >= 0) this.own.splice(this.findOwn(shown), 1);
      this.links.delete(page);
    },
    leave: async (page: Page) => this.closeScreen(page, (await this.readScreen(page))!),
    goHome: async (page: Page) => {
      this.links.delete(page);
      await page.evaluate(() => K.broadcast.emit('back2home'));
      await page.waitForFunction(() => !K.plugins.rplanner.isOpen && !K.plugins.distance.isOpen);
    },
    restart: async (page: Page) => {
      this.links.delete(page);
      await page.goto('about:blank');
      await page.goto(this.kind === 'phone' ? inject('appUrl') : `${inject('appUrl')}/desktop.html`);
      await waitUntilDrawn({ ...this.app, page });
    },
    signOut: async (page: Page) => {
      const restarts = this.tabs.map((tab) => tab.waitForEvent('load'));
      await page.evaluate(() => void K.user.logout());
      await Promise.all(restarts);
      // The device keeps nothing of the user's then; the account does.
      this.own = [];
      this.track = '';
      this.links.clear();
      await this.waitForUser(false);
      // The other tab's address may still name the favourite that it had, and belong to it again after the sign-in.
      for (const tab of this.tabs) await this.leaveAll(tab);
    },
    /** Such as by a change of the password elsewhere. */
    endSession: async (page: Page) => {
      const shown = new Map<Link, string>();
      for (const [tab, link] of this.links) {
        if (link.isTied && !link.isOwn) shown.set(link, await this.readShown(tab));
        link.isTied = false;
      }
      const token = await page.evaluate(() => K.store.get('userToken'));
      await fetch(`${inject('appUrl')}/sandbox/account/api/logout?token2=${token}`);
      for (const tab of this.tabs) await tab.evaluate(() => K.user.reloadInfo());
      await this.waitForUser(false);
      await this.waitForTabs();
      const kept = await this.readKept();
      for (const [link, coords] of shown) {
        // From now on only the device has it. Of others it may keep what a tab still shows.
        if (!link.isChanged && !kept.some((other) => isSame(other, coords))) continue;
        if (this.findOwn(coords) < 0) this.own.push(coords);
        link.isOwn = true;
      }
    },
    signIn: async (page: Page) => {
      await page.evaluate(async ({ email, password }) => {
        // It would lie over the measuring tool.
        K.store.set('unverifiedEmailBannerDismissedTs', Date.now());
        const answer = await K.http.post(`${K.servers.account}/api/login`, { data: { email, password } });
        await K.user.handleLoginResponse(answer as never, 'email');
      }, this.user);
      await this.waitForUser(true);
      for (const [tab, link] of this.links) {
        link.isTied = isSame(this.saved[link.id]!, await this.readShown(tab));
        if (link.isTied) await tab.waitForFunction(() => location.hash.includes('/id:'));
      }
    },
  };

  private async waitForUser(isSignedIn: boolean): Promise<void> {
    this.isSignedIn = isSignedIn;
    for (const page of this.tabs) {
      await waitUntilDrawn({ ...this.app, page });
      await page.waitForFunction((isIn) => K.user.isLoggedIn() === isIn, isSignedIn);
    }
  }

  /** What shows is the same route afterwards, and belongs to the same favourite. */
  private async keepRoute(page: Page, perform: () => Promise<unknown>): Promise<void> {
    const before = await this.readShown(page);
    await perform();
    const after = await this.readShown(page);
    if (after !== before) this.note(`shown ${after} in place of ${before}`);
  }

  /** What shows is another route afterwards, and has taken the place of the one before where that was the user's. */
  private async change(
    page: Page,
    perform: () => Promise<unknown>,
    leave?: () => Promise<unknown>,
  ): Promise<void> {
    const before = await this.readShown(page);
    await perform();
    await this.expect.poll(() => this.readShown(page)).not.toBe(before);
    const after = await this.readShown(page);
    const link = this.links.get(page);
    await leave?.();
    // The other tab's route follows the favourite, too. This one's may have left with its page.
    const isWithIt = (other: Link) =>
      other === link || (other.isTied && link?.isTied && other.id === link.id);
    const isOwn = !link || [link, ...this.links.values()].some((other) => other.isOwn && isWithIt(other));
    const index = isOwn ? this.findOwn(before) : -1;
    if (index >= 0) this.own[index] = after;
    else if (!link?.isTied) {
      this.own.push(after);
      if (link) link.isOwn = true;
    }
    if (!link?.isTied) return;
    link.isChanged = true;
    await this.expect.poll(async () => (await this.readSaved())[link.id]).toBe(after);
    this.saved[link.id] = after;
    for (const [tab, other] of this.links) {
      if (other.isTied && other.id === link.id) await this.expect.poll(() => this.readShown(tab)).toBe(after);
    }
  }

  private findOwn = (shown: string): number => this.own.findIndex((coords) => isSame(coords, shown));

  private async check(): Promise<void> {
    await this.waitForTabs();
    this.compare('on the device', this.own, await this.readKept());
    const saved = await this.readSaved();
    if (!isDeepStrictEqual(saved, this.saved)) {
      this.note(`in the account ${JSON.stringify(saved)} in place of ${JSON.stringify(this.saved)}`);
      this.saved = saved;
    }
    const track = await this.readTrack(this.tabs[0]!);
    if (track !== this.track) this.note('the opened file is another one, or gone');
    this.track = track;
  }

  /** What the planner's button says of the route is so in the account. */
  private async checkButton(page: Page): Promise<void> {
    const shown = await this.readShown(page);
    if ((await this.readScreen(page)) !== 'rplanner' || !shown.includes(';')) return;
    const isOffered = await this.pressInDetails(page, 'Save route to favorites', false);
    const isSaved = Object.values(this.saved).some((coords) => isSame(coords, shown));
    if (isOffered ? this.links.get(page)?.isTied : !isSaved || !this.isSignedIn)
      this.note(`the button says that ${shown} is ${isOffered ? 'not ' : ''}saved`);
  }

  /** What one has written the other sees a moment later. */
  private async waitForTabs(): Promise<void> {
    const readRoutesAndFile = (page: Page) =>
      page.evaluate(() =>
        ['ownRoutes', 'openedFile'].map((key) => localStorage.getItem(`settings_${key}`)).join(),
      );
    const countViews = async () => new Set(await Promise.all(this.tabs.map(readRoutesAndFile))).size;
    await this.expect.poll(countViews).toBe(1);
  }

  private compare(where: string, expected: readonly string[], actual: readonly string[]): void {
    const missing = expected.filter((coords) => !actual.some((other) => isSame(coords, other)));
    const added = actual.filter((coords) => !expected.some((other) => isSame(coords, other)));
    if (!missing.length && !added.length) return;
    this.note(
      `${where} ${missing.join(' and ') || 'nothing'} is missing, ${added.join(' and ') || 'nothing'} too much`,
    );
    this.own = [...actual];
  }

  private note(finding: string): void {
    this.findings.push(`${finding} (${this.trail.slice(-12).join(', ')})`);
    if (process.env.STRESS_ACTIONS) process.stdout.write(`${this.trail.length}: ${this.findings.at(-1)}\n`);
  }

  /** Far from all others, so that each can be told by its places. */
  private inventRoute(dice: Dice, length = 3): string {
    const [lat, lon] = [Math.round(dice.next() * 90) - 40, Math.round(dice.next() * 300) - 150];
    return Array.from({ length }, (_, i) => {
      const [north, east] = [lat + i / 8 + Math.round(dice.next() * 10) / 100, lon + i / 9 + 0.13];
      return `${north.toFixed(4)},${east.toFixed(4)}`;
    }).join(';');
  }

  private readScreen = (page: Page): Promise<Screen | undefined> =>
    page.evaluate(() =>
      (['uploader', 'distance', 'rplanner'] as const).find((ident) => K.plugins[ident].isOpenOrOpening),
    );

  /** The places of the route on the screen. The page's own address follows a moment later. */
  private readShown = (page: Page): Promise<string> =>
    page.evaluate(() => {
      const [, coords = ''] =
        /\/(?:route-planner|distance)\/(?:[a-z]+\/)?([-\d.,;]+)/.exec(K.location.getURL()) ?? [];
      return document.querySelector('.distance-icon') ? coords : '';
    });

  private readKept = (): Promise<string[]> =>
    this.tabs[0]!.evaluate(() =>
      (JSON.parse(localStorage.getItem('settings_ownRoutes') ?? '[]') as { coords: string }[]).map(
        ({ coords }) => coords,
      ),
    );

  private readSaved = async (): Promise<Record<string, string>> =>
    Object.fromEntries(
      (await readCollection(this.reader, 'favs')).map(({ id, route }) => [String(id), readCoords(route)]),
    );

  private readTrack = (page: Page): Promise<string> =>
    page.evaluate(async () => {
      if (!localStorage.getItem('settings_openedFile')?.startsWith('{')) return '';
      return (await K.idbInstances.openedFileIdb.get<{ content: string }>('file'))?.content ?? '';
    });

  private async leaveAll(page: Page): Promise<void> {
    for (let screen; (screen = await this.readScreen(page));) await this.closeScreen(page, screen);
  }

  private async openScreen(page: Page, ident: Screen, params?: object): Promise<void> {
    if (ident === 'rplanner') this.links.delete(page);
    await this.ask(page, ident, params);
    if (ident === 'rplanner') await page.locator('.distance-icon, #plugin-rplanner .hint').first().waitFor();
  }

  private async ask(page: Page, ident: Screen, params?: object): Promise<void> {
    await page.evaluate(([ident, params]) => K.broadcast.emit('rqstOpen', ident, params as never), [
      ident,
      params,
    ] as const);
    await page.locator(`#plugin-${ident}.open`).waitFor();
    // The route comes a moment after the screen.
    await page.evaluate(() => new Promise((done) => requestAnimationFrame(() => setTimeout(done))));
  }

  private async closeScreen(page: Page, ident: Screen): Promise<void> {
    if (ident === 'rplanner') this.links.delete(page);
    await page.evaluate((ident) => K.broadcast.emit('rqstClose', ident), ident);
    await page.waitForFunction((ident) => !K.plugins[ident].isOpenOrOpening, ident);
    // The one before it may come back.
    await page.evaluate(() => new Promise((done) => requestAnimationFrame(() => setTimeout(done))));
  }

  private async resetPlanner(page: Page): Promise<void> {
    await this.press(page, 'Reset');
    await page.locator('.distance-icon').first().waitFor({ state: 'detached' });
  }

  private press = (page: Page, name: string) =>
    page.locator('#plugin-rplanner').getByRole('button', { name }).click();

  /** Yields whether there is such a thing to press. */
  private async pressInDetails(page: Page, name: string, isPressed = true): Promise<boolean> {
    const more = this.kind === 'phone' ? 'More' : 'More options';
    await this.press(page, more);
    const button = page.locator('#window-route-detail').getByRole('button', { name });
    await page.locator('#window-route-detail').waitFor();
    const isThere = (await button.count()) > 0;
    if (isThere && isPressed) await button.click();
    await page.locator('#window-route-detail header button').click();
    return isThere;
  }
}

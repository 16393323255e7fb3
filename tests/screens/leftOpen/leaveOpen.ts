import type { PluginIdent } from '@kovraCore';
import type { Page } from 'playwright';
import { expect, onTestFinished } from 'vitest';
import type * as core from '../../../core/index';
import { serveOnFixedDay } from '../../stress/serveOnFixedDay';
import { openApp, waitUntilDrawn, type OpenedApp, type screens } from '../../support/openApp';
import { createUser, signedInAs, type TestUser } from '../../support/signIn';
import { sleepUntil } from '../../support/sleepUntil';
import { type LeftOpen, screens as left, type Visit } from './screens';

declare const K: typeof core;

interface Options {
  /** When the user opens the app, returns, and returns again while the servers fail. */
  times: readonly [opening: string, present: string, later: string];
  device?: keyof typeof screens;
  path?: string;
  greeting?: boolean;
  /** Before each start of the app. */
  prepare?: (page: Page) => Promise<unknown>;
  /** What somebody else does while the user is away. */
  meanwhile?: (user: TestUser, appUrl: string) => Promise<unknown>;
}

type Readings = Record<string, string[]>;

const patience = { timeout: 120_000 };

/** What comes only with a timer of a minute is late for somebody who has just returned. */
const stopLongTimers = (page: Page) =>
  page.addInitScript(() => {
    const { setInterval } = globalThis;
    globalThis.setInterval = ((run: () => void, ms = 0) =>
      ms < 30_000 ? setInterval(run, ms) : 0) as unknown as typeof setInterval;
  });

/** Sliders write their values in their attributes. */
const read = ({ page }: OpenedApp, selector: string, attribute = 'aria-valuetext') =>
  page.$$eval(
    selector,
    (elements, attribute) =>
      elements
        .map((element) =>
          [element.getAttribute(attribute), element.textContent].join(' ').replace(/\s+/g, ' ').trim(),
        )
        .sort(),
    attribute,
  );

/**
 * Leaves the screens of a visit open while the device sleeps, and compares them with those of a fresh page; then once
 * more while the servers fail: what is old says so.
 */
export async function leaveOpen(visit: Visit, options: Options): Promise<void> {
  const { device = 'desktop', path = '/#?50.1,14.4,7', greeting } = options;
  const [opening, present, later] = options.times.map(Date.parse) as [number, number, number];
  const opened = Object.entries(left).flatMap(([ident, screen]) =>
    typeof screen === 'string'
      ? []
      : [screen]
          .flat()
          .filter(({ on }) => on === visit)
          .map((own) => ({ ident: ident as PluginIdent, ...own })),
  );
  opened.sort((a, b) => Number(b.makesRoom ?? false) - Number(a.makesRoom ?? false));
  const parts = new Map<string, LeftOpen>();
  for (const { ident, parts: own } of opened) {
    const within = (selector: string | undefined) => selector && `#plugin-${ident} ${selector}`;
    for (const [name, { values, sign, ...part }] of Object.entries(own))
      parts.set(name, { ...part, values: within(values), sign: within(sign) });
  }

  const day = await serveOnFixedDay(new Date(opening).toISOString());
  onTestFinished(() => day.stop());
  const control = (change: object) =>
    fetch(`${day.url}/sandbox/control`, { method: 'POST', body: JSON.stringify(change) });
  const user = await createUser('team.example', day.url);

  async function open(now: number): Promise<OpenedApp> {
    const prepare = async (page: Page) => {
      await page.clock.setFixedTime(now);
      await stopLongTimers(page);
      await signedInAs(user)(page);
      await options.prepare?.(page);
    };
    const app = await openApp(path, device, prepare, { greeting, context: { baseURL: day.url } });
    await waitUntilDrawn(app);
    for (const { ident, params, button } of greeting ? [] : opened) {
      if (button) await app.page.locator(button).first().dispatchEvent('click');
      else
        await app.page.evaluate(
          async ([ident, params]) => {
            const plugin = K.plugins[ident as 'menu'];
            if (!plugin.isOpen) await plugin.open({ params: params as never });
          },
          [ident, params] as const,
        );
    }
    return app;
  }

  async function readAll(app: OpenedApp): Promise<Readings> {
    const readings = [...parts].map(
      async ([name, { values, attribute }]) =>
        [name, values ? await read(app, values, attribute) : []] as const,
    );
    return Object.fromEntries(await Promise.all(readings));
  }
  /** Those that still lack something, so that a failure tells which. */
  const listNames = (isListed: (name: string) => boolean) =>
    [...parts.keys()].filter((name) => parts.get(name)!.values && isListed(name));

  const app = await open(opening);
  let before: Readings = {};
  const listEmpty = async () => {
    before = await readAll(app);
    return listNames((name) => !/\d/.test(before[name]!.join()));
  };
  await expect.poll(listEmpty, patience).toEqual([]);
  // Of several tiles one may still wait for its first answer, which a sleeping device would get late.
  if (greeting) await app.page.waitForLoadState('networkidle');
  await options.meanwhile?.(user, day.url);

  await control({ clock: present });
  await sleepUntil(app.page, present);
  const fresh = await open(present);
  const listSigned = async (isSigned: boolean) => {
    const listed = [...parts].map(async ([name, { sign }]) =>
      sign && (await app.page.locator(sign).count()) > 0 === isSigned ? name : [],
    );
    return (await Promise.all(listed)).flat();
  };
  const findOld = async () => {
    const [shown, expected] = await Promise.all([readAll(app), readAll(fresh)]);
    const isOld = (name: string) =>
      String(shown[name]) !== String(expected[name]) || String(shown[name]) === String(before[name]);
    const old = Object.fromEntries(listNames(isOld).map((name) => [name, [shown[name], expected[name]]]));
    return { old, signed: await listSigned(true) };
  };
  await expect.poll(findOld, patience).toEqual({ old: {}, signed: [] });
  await fresh.close();

  const faults = ['data-node', 'webcams', 'radar'].map((role) => ({ fault: 503, role }));
  await control({ clock: later, faults });
  await sleepUntil(app.page, later);
  await expect.poll(() => listSigned(false), patience).toEqual([]);
  await app.close();
}

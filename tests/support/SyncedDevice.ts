import type { Page } from 'playwright';
import { inject } from 'vitest';
import { holdStart, openCore, startCore } from './openCore';
import type { screens } from './openApp';
import type { TestUser } from './signIn';

/** A second tab of the app, which shares the storage and the session. */
export async function openTab(other: Page): Promise<Page> {
  const page = await other.context().newPage();
  await holdStart(page);
  await page.goto(other.url());
  await startCore(page);
  return page;
}

/** One browser with the core in each of its tabs, whose users take turns. */
export class SyncedDevice {
  isOffline = false;

  private constructor(
    readonly pages: readonly Page[],
    readonly id: string,
    readonly close: () => Promise<void>,
  ) {}

  static async open(screen: keyof typeof screens, tabCount = 1): Promise<SyncedDevice> {
    const { page, close } = await openCore(screen);
    const pages = [page];
    while (pages.length < tabCount) pages.push(await openTab(page));
    const id = await page.evaluate(() => core.device.getDeviceID());
    return new SyncedDevice(pages, id, close);
  }

  get page(): Page {
    return this.pages[0]!;
  }

  async setOffline(isOffline: boolean): Promise<void> {
    this.isOffline = isOffline;
    await this.page.context().setOffline(isOffline);
  }

  getUserId(): Promise<number> {
    return this.page.evaluate(() => core.user.getUserId());
  }

  async restart(): Promise<void> {
    for (const page of this.pages) {
      await page.reload();
      await startCore(page);
    }
  }

  async signIn({ email, password }: TestUser): Promise<void> {
    await this.page.evaluate(
      async (data) => {
        const answer = await core.http.post(`${core.servers.account}/api/login`, { data });
        await core.user.handleLoginResponse(answer as never, 'email');
      },
      { email, password },
    );
  }

  async signOut(): Promise<void> {
    // The other tabs start anew by themselves.
    const restarts = this.pages.slice(1).map((page) => page.waitForEvent('load'));
    await this.page.evaluate(() => core.user.logout());
    await Promise.all(restarts);
    await this.restart();
  }

  /** Such as by a change of the password elsewhere; the device hears of it. */
  async endSession(): Promise<void> {
    const token = await this.page.evaluate(() => core.store.get('userToken'));
    await fetch(`${inject('appUrl')}/sandbox/account/api/logout?token2=${token}`);
    await this.page.evaluate(() => core.user.reloadInfo());
  }
}

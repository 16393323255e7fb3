import { spawn, type ChildProcess } from 'node:child_process';
import { once } from 'node:events';
import { mkdir, writeFile } from 'node:fs/promises';
import { createServer, type AddressInfo } from 'node:net';
import { resolve } from 'node:path';

/** Debian's two: one as old as the app still runs in, and today's. */
export const engines = {
  'WPE WebKit': {
    driver: 'WPEWebDriver',
    capabilities: {
      'wpe:browserOptions': { binary: '/usr/bin/cog', args: ['--automation', '--platform=headless'] },
    },
    needsScreen: false,
  },
  WebKitGTK: { driver: 'WebKitWebDriver', capabilities: {}, needsScreen: true },
};

const graphics = {
  LIBGL_ALWAYS_SOFTWARE: '1',
  /**
   * Leaves all drawing to the page's own thread. The software renderer reads the lists of every thread's
   * textures without a lock, so a second one that composes the page crashes it now and then.
   */
  WEBKIT_DISABLE_COMPOSITING_MODE: '1',
};

/** With its usual tool bar the browser's window can't be as narrow as a phone. */
const narrowToolBar = 'entry { font-size: 5px } button { padding: 0 }';

const startMs = 30_000;
const pollMs = 100;
const elementKey = 'element-6066-11e4-a52e-4f735466cecf';

const wait = (ms: number) => new Promise((done) => setTimeout(done, ms));

async function findFreePort(): Promise<number> {
  const server = createServer().listen(0, '127.0.0.1');
  await once(server, 'listening');
  const { port } = server.address() as AddressInfo;
  server.close();
  return port;
}

/** A page in a WebKit of the system, steered by its WebDriver. */
export class WebKit {
  private readonly processes: ChildProcess[] = [];
  private address = '';

  static async open(name: keyof typeof engines): Promise<WebKit> {
    const webkit = new WebKit();
    process.once('exit', webkit.stop);
    try {
      await webkit.start(engines[name]);
    } catch (error) {
      webkit.stop();
      throw error;
    }
    return webkit;
  }

  async goto(url: string): Promise<void> {
    await this.command('POST', '/url', { url });
  }

  /** Runs a function in the page; like its arguments, what it returns must be plain data or an element. */
  evaluate<Result, Arguments extends unknown[]>(
    run: (...order: Arguments) => Result,
    ...order: Arguments
  ): Promise<Awaited<Result>> {
    const script = `return (${run}).apply(null, arguments)`;
    return this.command('POST', '/execute/sync', { script, args: order }) as Promise<Awaited<Result>>;
  }

  /** Waits until a function in the page yields something that is true; the test's own time is the limit. */
  async waitFor<Result, Arguments extends unknown[]>(
    run: (...order: Arguments) => Result,
    ...order: Arguments
  ): Promise<NonNullable<Awaited<Result>>> {
    for (;;) {
      const result = await this.evaluate(run, ...order);
      if (result) return result;
      await wait(pollMs);
    }
  }

  /** Presses the button of this name as soon as it stands still where a finger could reach it. */
  async press(name: string): Promise<void> {
    const find = async (name: string) => {
      const button = [...document.querySelectorAll('button, a, [role="button"]')].find((button) => {
        if ((button.getAttribute('aria-label') ?? button.textContent)!.trim() !== name) return false;
        const { left, top, width, height } = button.getBoundingClientRect();
        return button.contains(document.elementFromPoint(left + width / 2, top + height / 2));
      });
      const getPlace = () => JSON.stringify(button?.getBoundingClientRect());
      const place = getPlace();
      for (let frame = 0; frame < 2; frame++) await new Promise(requestAnimationFrame);
      return getPlace() === place && button;
    };
    for (;;) {
      const button = (await this.waitFor(find, name)) as unknown as Record<string, string>;
      try {
        return void (await this.command('POST', `/element/${button[elementKey]}/click`, {}));
      } catch (error) {
        // It still moves, or has just gone.
        if (!/not interactable|intercepted|stale/.test(String(error))) throw error;
        await wait(pollMs);
      }
    }
  }

  async takePicture(): Promise<Buffer> {
    return Buffer.from((await this.command('GET', '/screenshot')) as string, 'base64');
  }

  async close(): Promise<void> {
    await this.command('DELETE', '').catch(() => {});
    this.stop();
  }

  private readonly stop = (): void => {
    process.off('exit', this.stop);
    for (const { pid } of this.processes.splice(0)) {
      try {
        // With the browser that the driver has started.
        if (pid) process.kill(-pid);
      } catch {
        // It has ended by itself.
      }
    }
  };

  private async start({ driver, capabilities, needsScreen }: (typeof engines)[keyof typeof engines]) {
    const env = { ...process.env, ...graphics, ...(needsScreen && (await this.openScreen())) };
    const port = await findFreePort();
    this.spawn(driver, [`--port=${port}`], env);
    this.address = `http://127.0.0.1:${port}/session`;
    const end = Date.now() + startMs;
    while (!(await fetch(`http://127.0.0.1:${port}/status`).catch(() => undefined))) {
      if (Date.now() > end) throw new Error(`${driver} does not answer`);
      await wait(pollMs);
    }
    const session = (await this.command('POST', '', { capabilities: { alwaysMatch: capabilities } })) as {
      sessionId: string;
      capabilities: { browserVersion: string };
    };
    this.address += `/${session.sessionId}`;
    console.log(driver, session.capabilities.browserVersion);
    // The headless one keeps its own size.
    await this.command('POST', '/window/rect', { width: 390, height: 844 });
  }

  private spawn(command: string, options: string[], env = process.env): ChildProcess {
    const child = spawn(command, options, {
      env,
      detached: true,
      stdio: ['ignore', 'ignore', 'ignore', 'pipe'],
    });
    child.on('error', () => {});
    this.processes.push(child);
    return child;
  }

  /** The server finds a free number by itself. */
  private async openScreen(): Promise<Record<string, string>> {
    const screen = this.spawn('Xvfb', [
      '-displayfd',
      '3',
      '-screen',
      '0',
      '1024x1024x24',
      '-nolisten',
      'tcp',
    ]);
    const [number] = (await once(screen.stdio[3]!, 'data')) as [Buffer];
    const settings = resolve('.cache/gtk');
    await mkdir(`${settings}/gtk-3.0`, { recursive: true });
    await writeFile(`${settings}/gtk-3.0/gtk.css`, narrowToolBar);
    return { DISPLAY: `:${String(number).trim()}`, GDK_BACKEND: 'x11', XDG_CONFIG_HOME: settings };
  }

  private async command(method: string, path: string, body?: object): Promise<unknown> {
    const response = await fetch(this.address + path, { method, body: body && JSON.stringify(body) });
    const { value } = (await response.json()) as { value: unknown };
    if (!response.ok) throw new Error(`WebDriver, ${path || 'session'}: ${JSON.stringify(value)}`);
    return value;
  }
}

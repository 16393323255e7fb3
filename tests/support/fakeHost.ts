import type { Page } from 'playwright';

/** What a call of the host yields; `refuse` fails with the given record, `silent` never answers. */
export type HostAnswer = { yield?: unknown } | { refuse: object } | 'silent';

export interface HostCall {
  plugin: string;
  method: string;
  options: unknown;
}

declare global {
  var fakeHost: {
    calls: HostCall[];
    /** Answers by `Plugin.method`; all other calls yield nothing. */
    answers: Record<string, HostAnswer>;
    /** Raises an event of the host. */
    emit: (plugin: string, event: string, payload?: unknown) => void;
  };
}

/**
 * Puts a phone's host around the page: every plugin is there, records its calls and answers as told.
 */
export function installFakeHost(
  page: Page,
  platform: 'android' | 'ios',
  answers: Record<string, HostAnswer> = {},
): Promise<unknown> {
  return page.addInitScript(
    ([platform, answers]) => {
      const listeners = new Set<{ plugin: string; event: string; listener: (payload: unknown) => void }>();
      const host: typeof globalThis.fakeHost = {
        calls: [],
        answers,
        emit(plugin, event, payload) {
          for (const entry of [...listeners]) {
            if (entry.plugin === plugin && entry.event === event) entry.listener(payload);
          }
        },
      };
      const call = (plugin: string, method: string, options: unknown) => {
        host.calls.push({ plugin, method, options });
        const answer = host.answers[`${plugin}.${method}`] ?? {};
        if (answer === 'silent') return new Promise(() => {});
        return 'refuse' in answer
          ? Promise.reject(Object.assign(new Error('Refused'), answer.refuse))
          : Promise.resolve(answer.yield);
      };
      const registerPlugin = (plugin: string) =>
        new Proxy(
          {},
          {
            get: (_, method: string) =>
              method === 'addListener'
                ? (event: string, listener: (payload: unknown) => void) => {
                    const entry = { plugin, event, listener };
                    listeners.add(entry);
                    return Promise.resolve({ remove: async () => void listeners.delete(entry) });
                  }
                : (options: unknown) => call(plugin, method, options),
          },
        );
      Object.assign(globalThis, {
        fakeHost: host,
        Capacitor: { getPlatform: () => platform, registerPlugin },
      });
    },
    [platform, answers] as const,
  );
}

/** The options of every call of `Plugin.method` so far. */
export const readHostCalls = (page: Page, name: string): Promise<unknown[]> =>
  page.evaluate(
    (name) =>
      fakeHost.calls
        .filter(({ plugin, method }) => `${plugin}.${method}` === name)
        .map(({ options }) => options),
    name,
  );

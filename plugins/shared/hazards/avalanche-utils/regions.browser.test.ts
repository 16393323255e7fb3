import { expect, onTestFinished, test, vi } from 'vitest';
import { loadAvalancheRegions } from './index';

const silence = () => new Promise<never>(() => {});

function startBody(): Response {
  const bytes = new TextEncoder().encode('[{"microRegions": [');
  const body = new ReadableStream({ start: (controller) => controller.enqueue(bytes) });
  return new Response(body, { headers: { 'content-length': '100000', 'content-type': 'application/json' } });
}

test.each([
  ['from the start', silence],
  ['half-way', async () => startBody()],
])('a server that falls silent %s has failed, and the user may try again', async (_when, answer) => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const { fetch } = window;
  const network = vi
    .spyOn(window, 'fetch')
    .mockImplementation((url, options) =>
      String(url).includes('regions.json') ? answer() : fetch(url, options),
    );
  onTestFinished(() => {
    network.mockRestore();
    vi.useRealTimers();
  });
  let outcome = 'waits';
  loadAvalancheRegions(() => {}, new AbortController().signal).then(
    () => (outcome = 'came'),
    () => (outcome = 'failed'),
  );
  await vi.advanceTimersByTimeAsync(60_000);
  expect(outcome).toBe('failed');
});

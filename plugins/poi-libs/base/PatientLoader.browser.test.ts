/*
 * Checks in a browser when a PatientLoader shows its message and when it takes it back. Fetch and
 * the clock are mocked: status 503 is the trouble, 200 ends it, and a jump of the clock makes
 * failures count as long. The loads share one loader and must run in this order, since the later
 * ones depend on the message that the earlier ones left.
 */
import { broadcast, http } from '@kovraCore';
import { expect, onTestFinished, test, vi } from 'vitest';
import { PatientLoader } from './PatientLoader';

test('a trouble is told once, also where the map has zoomed since, and not over what is there', async () => {
  document.body.innerHTML = '<div data-plugin="plugins"></div>';
  let status = 503;
  const fetched = vi.spyOn(window, 'fetch').mockImplementation(async () => new Response('{}', { status }));
  const clock = vi.spyOn(performance, 'now');
  onTestFinished(() => void vi.restoreAllMocks());
  const loader = new PatientLoader('POI_TEMP');
  const countMessages = () => document.querySelectorAll('.top-message').length;

  /** Asks for a tile until it has failed for long. */
  async function load(hasFormer?: boolean) {
    clock.mockReturnValue(0);
    const zoom = new AbortController();
    const answer = loader.load(() => http.get('/tile', { cache: false }), zoom.signal, hasFormer);
    answer.catch(() => {});
    // The loader took its deadline from 0, while failures from here on are measured at 10 000 ms.
    clock.mockReturnValue(10_000);
    const count = fetched.mock.calls.length;
    const countLate = () => {
      // Ends the pause before the next request.
      broadcast.emit('onResume');
      return fetched.mock.calls.length - count;
    };
    await expect.poll(countLate).toBeGreaterThan(2);
    return { answer, zoom };
  }

  const renewal = await load(true);
  expect(countMessages()).toBe(0);
  renewal.zoom.abort();

  const first = await load();
  expect(countMessages()).toBe(1);
  document.querySelector<HTMLElement>('.top-message .closing-x')!.click();
  await expect.poll(countMessages).toBe(0);
  first.zoom.abort();
  await expect(first.answer).rejects.toMatchObject({ status });

  // After a zoom the loader forgets its message only with a delay and with nothing awaited. This
  // load starts at once, so it still finds the closed message and shows no other.
  const second = await load();
  expect(countMessages()).toBe(0);
  status = 200;
  const isAnswered = vi.fn();
  void second.answer.then(isAnswered);
  await expect
    .poll(() => {
      broadcast.emit('onResume');
      return isAnswered.mock.calls;
    })
    .toHaveLength(1);

  status = 503;
  const third = await load();
  expect(countMessages()).toBe(1);
  third.zoom.abort();
  await expect.poll(countMessages).toBe(0);
});

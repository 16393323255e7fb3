/*
 * Causes errors of several kinds in the page and compares what the app says it has sent with what
 * the server has received. The reports kept by the app serve as the key for finding this test's
 * own among those of others. Repetitions must be thinned out, expected failures left out and
 * secrets removed.
 */
import { expect, inject, test } from 'vitest';
import { openCore } from './support/openCore';

const readReports = async () =>
  (await (await fetch(`${inject('appUrl')}/sandbox/data-node/ruzevor/errors`)).json()) as Record<
    string,
    unknown
  >[];

test('errors are reported within limits and without secrets', async () => {
  const { page, close } = await openCore();
  const sent = await page.evaluate(async () => {
    const { errors, store, utils } = core;
    store.set('userToken', 'very-secret-token');
    store.set('authHash', 'very-secret-hash');
    // Sixty equal errors make six reports: the first, then those with 10, 20, 30, 40 and 50
    // repetitions.
    for (let count = 0; count < 60; count++) errors.logError('test', 'The same again');
    errors.logError('test', 'No network', new errors.HttpError(0, 'Failed to fetch'));
    const answer: Record<string, unknown> = { token: 'another-secret', text: 'url?token2=third-secret&a=1' };
    // An object that contains itself can't be written as JSON, so the report must put a mark in
    // its place.
    answer.self = answer;
    const failure = new Error(`Sign-in of very-secret-hash failed: {"authHash":"fourth-secret"}`);
    errors.logError('test', failure.message, failure, { extra: { answer } });
    // Thrown from a timer, the error belongs to no promise or caller and reaches the page's own
    // error event.
    setTimeout(() => {
      throw new Error('Uncaught by anybody');
    });
    void Promise.reject(new Error('A failure that the app knows'));
    // Eight are the six repeated ones, the failed sign-in and the uncaught error. The lost network
    // and the rejected promise add none.
    while (core.errorLogger.sentErrors.length < 8) await utils.wait(50);
    core.errorLogger.suspendErrorLogging();
    errors.logError('test', 'After an external plugin was opened');
    await utils.wait(200);
    return core.errorLogger.sentErrors.map((report) => JSON.stringify(report));
  });
  // Other tests send theirs meanwhile.
  const readSent = async () =>
    (await readReports()).filter((report) => sent.includes(JSON.stringify(report)));
  await expect.poll(readSent).toHaveLength(8);
  const reports = await readSent();
  await close();

  const same = reports.filter(({ errorID }) => errorID === 'the-same-again');
  expect(same.map(({ repeated }) => repeated ?? 0).sort()).toEqual([0, 10, 20, 30, 40, 50]);
  expect(same.find(({ repeated }) => repeated === 10)).toMatchObject({
    msg: 'The same again (repeated)',
    type: 'customLogError',
    module: 'test',
    ver: '51.4.4',
    device: 'mobile',
  });
  expect(reports.map(({ type }) => type).filter((type) => type !== 'customLogError')).toEqual(['error']);
  const text = JSON.stringify(reports);
  expect(text).toContain('store: authHash');
  expect(text).toContain('[circular]');
  expect(text).not.toMatch(/secret(?!-in)/);
});

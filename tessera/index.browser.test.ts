import { expect, test } from 'vitest';

test('the test browser draws both versions of WebGL', () => {
  for (const version of ['webgl', 'webgl2']) {
    expect(document.createElement('canvas').getContext(version)).toBeTruthy();
  }
});

test('loading the facade publishes it on the global T', async () => {
  const facade = await import('./index');
  expect((globalThis as { T?: object }).T).toEqual({ ...facade });
});

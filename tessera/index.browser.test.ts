import { expect, test } from 'vitest';

test('the test browser draws both versions of WebGL', () => {
  for (const version of ['webgl', 'webgl2']) {
    expect(document.createElement('canvas').getContext(version)).toBeTruthy();
  }
});

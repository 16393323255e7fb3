/*
 * Runs the feedback routes without a server, on a clock that the test moves by hand: it files a
 * report, uploads to the signed address and then lets that address grow old.
 */
import { expect, test } from 'vitest';
import type { SandboxContext, SandboxRequest } from '../../../server/routes';
import { feedback } from './feedback';

test('an upload address takes only its own signature, and only for a quarter of an hour', async () => {
  let now = 0;
  const routes = feedback({ now: () => now } as SandboxContext);
  const path = '/services/v1/issue-reporting';
  const report = {
    description: 'x',
    metadata: {},
    files: [{ filename: 'a.svg', mimeType: 'image/svg+xml' }],
  };
  const { body } = await routes[`POST ${path}`]!({
    origin: 'http://localhost',
    json: () => report,
  } as SandboxRequest);
  const signed = new URL((body as { files: { signedUrl: string }[] }).files[0]!.signedUrl);
  // The path ends in `<id>/files/0`, so the id is the third part from the end.
  const params = { id: signed.pathname.split('/').at(-3), index: '0' };
  const ask = (method: string, query = signed.searchParams) =>
    routes[`${method} ${path}/:id/files/:index`]!({
      params,
      query,
      body: Buffer.from('<svg/>'),
    } as unknown as SandboxRequest);

  expect(() => ask('PUT', new URLSearchParams('signature=1'))).toThrow('signature is wrong');
  await ask('PUT');
  // The type given with the report was SVG, yet the file comes back as plain bytes.
  expect(ask('GET')).toMatchObject({ body: Buffer.from('<svg/>'), type: 'application/octet-stream' });
  // The signature is still the right one here, so it is the time alone that fails.
  now = 16 * 60_000;
  expect(() => ask('PUT')).toThrow('expired');
});

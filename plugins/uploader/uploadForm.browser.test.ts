/*
 * Drives the one shared upload form through overlapping uploads, lost answers and an ended
 * session. The first test answers `fetch` by hand; the others register a user, inject a fault that
 * strikes once, and compare the second try with what the server lists.
 */
import { authParams, http, store } from '@kovraCore';
import { afterEach, expect, test, vi } from 'vitest';
import { registerUser, setFaults } from '../../tests/support/sandboxUser';
import { uploadForm as form } from './uploadForm.svelte';

afterEach(() => void vi.restoreAllMocks());

/**
 * The form outlives each test, so the id of an earlier upload is dropped first. The promise is
 * returned unawaited, which lets a test change the form while the upload runs.
 */
function submit(fileName: string) {
  form.uploadId = undefined;
  const content = '{"type":"Point","coordinates":[7,46]}';
  form.file = { fileName, type: 'geojson', size: content.length, content };
  form.description = fileName;
  return form.submit();
}

async function listStored() {
  type Own = { uploads: { _id: string; name: string; openData: boolean }[] };
  return (await http.get<Own>('/imaker/uploads', { cache: false })).data.uploads;
}

test('the end of an upload whose file was taken out of the form leaves the next one alone', async () => {
  await registerUser();
  const answers: ((answer: Response) => void)[] = [];
  // Each request hangs until the test resolves it by its index, so the order of the answers is the
  // test's to choose.
  vi.spyOn(globalThis, 'fetch').mockImplementation(() => new Promise((resolve) => answers.push(resolve)));
  const first = submit('a.json');
  form.clear();
  const second = submit('b.json');
  // Both requests must have gone out before `answers` is indexed.
  await expect.poll(() => answers).toHaveLength(2);

  answers[0]!(new Response('', { status: 500 }));
  expect(await first).toEqual({ id: undefined, wasLeft: true });
  // The 500 belongs to the file that was cleared: neither its error nor its end may show while
  // b.json is being sent.
  expect(form).toMatchObject({ uploading: true, error: '', description: 'b.json' });
  answers[1]!(Response.json({ id: '2' }));
  expect(await second).toEqual({ id: '2', wasLeft: true });
  expect(form).toMatchObject({ uploading: false, uploadId: '2', description: 'b.json' });
});

test('a file whose storage was answered by nobody is not stored twice', async () => {
  authParams.init();
  http.init();
  await registerUser();
  await setFaults({ fault: 'truncated', path: '/imaker/uploads', times: 1 });
  expect(await submit('track.json')).toMatchObject({ id: undefined });
  const stored = await submit('track.json');
  // The first try gave no id, yet the list must hold exactly one upload, under the id that the
  // second try returned.
  expect((await listStored()).map(({ _id }) => _id)).toEqual([stored?.id]);
});

test('what is made private for the second try stays visible to nobody', async () => {
  await registerUser();
  await setFaults({ fault: 'truncated', path: '/imaker/uploads', times: 1 });
  await submit('track.json');
  form.makePrivate = true;
  form.description = 'My track';
  const stored = await form.submit();
  // The array's length is compared too, so a public copy left over from the first try would fail
  // here.
  expect(await listStored()).toMatchObject([{ _id: stored?.id, name: 'My track', openData: false }]);
});

test('once the session has ended, the next try to store a file leads to the sign-in', async () => {
  await registerUser();
  await setFaults({ fault: 401, path: '/imaker/uploads', times: 1 });
  expect(await submit('track.json')).toMatchObject({ id: undefined });
  // The fault was used up by the first try, so this `undefined` does not come from a second
  // injected 401.
  expect(await submit('track.json')).toBeUndefined();
  expect(store.get('loginAndFinishAction')).toMatchObject({ action: 'uploader' });
});

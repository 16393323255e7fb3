import { expect, test, vi } from 'vitest';
import { registerUser } from '../../tests/support/sandboxUser';
import { uploadForm as form } from './uploadForm.svelte';

test('the end of an upload whose form was left leaves the next one alone', async () => {
  await registerUser();
  const answers: ((answer: Response) => void)[] = [];
  vi.spyOn(globalThis, 'fetch').mockImplementation(() => new Promise((resolve) => answers.push(resolve)));
  const submit = (fileName: string) => {
    const content = '{"type":"Point","coordinates":[7,46]}';
    form.file = { fileName, type: 'json', size: content.length, content } as never;
    form.description = fileName;
    return form.submit();
  };
  const first = submit('a.json');
  form.leave();
  form.enter();
  const second = submit('b.json');
  await expect.poll(() => answers).toHaveLength(2);

  answers[0]!(new Response('', { status: 500 }));
  expect(await first).toEqual({ id: undefined, wasLeft: true });
  expect(form).toMatchObject({ uploading: true, error: '', description: 'b.json' });
  answers[1]!(Response.json({ id: '2' }));
  expect(await second).toEqual({ id: '2', wasLeft: false });
  expect(form.uploading).toBe(false);
});

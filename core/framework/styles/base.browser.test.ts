import { expect, onTestFinished, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import './base.css';

test('a double click selects what is typed, and no label', async () => {
  document.body.innerHTML = '<b>Temperature</b><input value="Zermatt" />';
  onTestFinished(() => document.body.replaceChildren());
  await userEvent.dblClick(document.querySelector('b')!);
  expect(String(getSelection())).toBe('');
  const field = document.querySelector('input')!;
  await userEvent.dblClick(field);
  expect(field.selectionEnd! - field.selectionStart!).toBe('Zermatt'.length);
});

import { expect, test } from 'vitest';
import { filterHtml, proseHtml } from './index';

test.each([
  ['<b onclick="x()" style="color:red" data-do="x">bold</b><br>', '<b>bold</b><br>'],
  ['<img src=x onerror=x()><script>x()</script><p>text</p>', 'text'],
  ['<a href="javascript:x()">a</a><a href="/api/logout">b</a>', '<a>a</a><a>b</a>'],
  [
    '<a href="https://example.com" target="_top">a</a>',
    '<a href="https://example.com" target="_blank" rel="noopener noreferrer">a</a>',
  ],
])('a message %s becomes %s', (html, filtered) => {
  expect(filterHtml(html)).toBe(filtered);
});

test('a running text keeps its lists, but gets no form', () => {
  expect(filterHtml('<ul><li>a<input></li></ul>', proseHtml)).toBe('<ul><li>a</li></ul>');
});

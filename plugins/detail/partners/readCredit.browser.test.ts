/*
 * Compares the complete list of parts, so a script, an image or an unwanted link that slipped
 * through would add or change an entry and fail.
 */
import { expect, test } from 'vitest';
import { readCredit } from './readCredit';

test('of a partner’s markup texts, breaks and links to pages remain', () => {
  const html =
    'Tides: <b onclick="x()">Harbour</b><br><a href="https://tides.example/a">Office</a>' +
    '<a href="javascript:x()">Free</a><script>x()</script><img src="x" onerror="x()">';
  expect(readCredit(html)).toEqual([
    { text: 'Tides: ' },
    { text: 'Harbour' },
    { text: '', isBreak: true },
    { text: 'Office', href: 'https://tides.example/a' },
    { text: 'Free' },
  ]);
});

/*
 * Feeds small style sheets to the plugin and compares only what it adds.
 */
import postcss from 'postcss';
import { expect, test } from 'vitest';
import { styleFallbacks } from './styleFallbacks';

/**
 * Cutting the input out works only while the plugin leaves the source rule as written; folded
 * whitespace lets expectations stand on one line.
 */
const getAdded = (css: string) =>
  postcss([styleFallbacks])
    .process(css, { from: undefined })
    .css.replace(css, '')
    .replace(/\s+/g, ' ')
    .trim();

// A 12% tint over `transparent` becomes grey with 12% alpha, while `thin` adds nothing because
// only `none` gets a scrollbar rule.
test.each([
  ['a{translate: 1px 2px}', '@supports not (translate: 0){a{transform: translate(1px, 2px)}}'],
  ['a{scrollbar-width: none}', 'a::-webkit-scrollbar{display: none}'],
  [
    'a{color: red;background: color-mix(in srgb, var(--tone) 12%, transparent)}',
    '@supports not (color: color-mix(in srgb, red, red)){a{background: rgb(128 128 128 / 12%)}}',
  ],
  [
    'a{border: 1px solid color-mix(in srgb, rgb(1 2 3) 5%, var(--text))}',
    '@supports not (color: color-mix(in srgb, red, red)){a{border: 1px solid var(--text)}}',
  ],
  ['a{scrollbar-width: thin}', ''],
])('%s', (css, added) => expect(getAdded(css)).toBe(added));

test('a mix that it can not replace ends the build', () => {
  expect(() => getAdded('a{color: color-mix(in hsl, red, blue)}')).toThrow('Old engines need it written as');
});

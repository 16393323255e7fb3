import { readdirSync, readFileSync } from 'node:fs';
import { join, resolve } from 'node:path';
import postcss, { type AtRule, type ChildNode } from 'postcss';
import { expect, test } from 'vitest';
// @ts-expect-error plain JavaScript, as the linter's settings are
import { missingInStyles } from './engineGaps.mjs';

const root = resolve(import.meta.dirname, '..');
const { selectors, atRules, properties, functions, units } = missingInStyles as Record<
  'selectors' | 'atRules' | 'properties' | 'functions' | 'units',
  string[]
>;
const unknownSelector = new RegExp(`:(${selectors.join('|')})(?![\\w-])`);
/** The build writes fallbacks for `color-mix`. */
const unknownValue = new RegExp(
  `(?<![\\w-])((?!color-mix)(${functions.join('|')})\\(|[\\d.]+(${units.join('|')})(?![\\w-]))`,
);

/** The build writes fallbacks for the first three; without the others a page is plainer, and nothing is lost. */
const harmless =
  /^(translate|rotate|scale|container-type|text-wrap|text-size-adjust|forced-color-adjust|scrollbar-.*|overflow-anchor|resize|speak)$/;

const isUnknown = (node: ChildNode | undefined) =>
  (node?.type === 'rule' && unknownSelector.test(node.selector)) ||
  (node?.type === 'atrule' && atRules.includes(node.name)) ||
  (node?.type === 'decl' &&
    ((properties.includes(node.prop) && !harmless.test(node.prop)) || unknownValue.test(node.value)));

/** Whether the styles ask the engine before. */
const isAskedFor = ({ parent }: ChildNode) => {
  const rule = parent?.parent;
  return rule?.type === 'atrule' && (rule as AtRule).name === 'supports';
};

/** Rules that an engine of the list in `package.json` skips, unless the comment above tells what it shows then. */
function findGaps(css: string): string[] {
  const gaps: string[] = [];
  postcss.parse(css).walk((node) => {
    if (!isUnknown(node) || isAskedFor(node)) return;
    let above = node.prev();
    while (isUnknown(above)) above = above!.prev();
    if (above?.type !== 'comment' || !/old engines/i.test(above.text)) gaps.push(String(node).split('{')[0]!);
  });
  return gaps;
}

test('finds what an engine of the list would skip', () => {
  const css = 'a:hover, b:has(i) {} @media print { @container (width > 1px) {} } a { zoom: 2; color: red }';
  expect(findGaps(css)).toHaveLength(3);
  const values = ['oklch(1 0 0)', '2lh', 'calc(1px + 50dvh)', 'rgb(1 2 3)', '2em', 'translate(1px)', '2vh'];
  expect(findGaps(`a { ${values.map((value) => `--a: ${value}`).join(';')} }`)).toHaveLength(3);
  expect(findGaps('/* Old engines leave a gap. */ b:has(i) {} b:not(:has(i)) {} a::before {}')).toEqual([]);
});

test('styles tell what old engines show in place of the rules that they skip', () => {
  const gaps = ['core', 'plugins', 'tessera'].flatMap((folder) =>
    readdirSync(join(root, folder), { recursive: true, encoding: 'utf8' })
      .filter((path) => /\.(css|svelte)$/.test(path))
      .flatMap((path) => {
        const source = readFileSync(join(root, folder, path), 'utf8');
        const css = path.endsWith('.css') ? source : (/<style.*?>(.*)<\/style>/s.exec(source)?.[1] ?? '');
        return findGaps(css).map((gap) => `${folder}/${path}: ${gap}`);
      }),
  );
  expect(gaps).toEqual([]);
});

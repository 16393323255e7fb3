import type { AtRule, Container, Declaration, Plugin, Rule } from 'postcss';

/** In the order in which engines apply them. */
const transforms = ['translate', 'rotate', 'scale', 'transform'];

/** A sign and, behind a slash, what screen readers say in its place. */
const signWithText = /^(.*\S)\s*\/\s*(?:"[^"]*"|'[^']*')$/;

/** The share of the first colour, and the second colour; each may be a function itself. */
const mix = /color-mix\(\s*in srgb,\s*(?:[^(),]|\([^()]*\))+ (\d+%),\s*((?:[^(),]|\([^()]*\))+)\)/g;

/** A tint turns grey. Of two colours the second stays, the one that can be read on any ground. */
function replaceMix(declaration: Declaration): string {
  const value = declaration.value.replace(mix, (_, share: string, second: string) =>
    second === 'transparent' ? `rgb(128 128 128 / ${share})` : second,
  );
  if (!value.includes('color-mix(')) return value;
  throw declaration.error('Old engines need it written as `color-mix(in srgb, COLOUR SHARE%, COLOUR)`');
}

const listDeclarations = (container: Container) =>
  (container.nodes ?? []).filter((node): node is Declaration => node.type === 'decl');

/** Puts the transforms of a rule into one property, and yields whether there were any to put. */
function joinTransforms(rule: Rule): boolean {
  const declarations = listDeclarations(rule);
  const find = (name: string) => declarations.findLast(({ prop }) => prop === name)?.value;
  const functions = transforms.flatMap((name) => {
    const value = find(name);
    if (!value || value === 'none') return [];
    return name === 'transform' ? value : `${name}(${value.split(/\s+(?![^(]*\))/).join(', ')})`;
  });
  const [first] = declarations;
  rule.removeAll();
  if (first) rule.append(first.clone({ prop: 'transform', value: functions.join(' ') || 'none' }));
  return transforms.slice(0, -1).some(find);
}

const isKeyframes = (node: Container['parent']) => (node as AtRule | undefined)?.name === 'keyframes';

/** Writes for the oldest engines what the bundler leaves as it is. */
export const styleFallbacks: Plugin = {
  postcssPlugin: 'kovra-style-fallbacks',
  Once(root, { AtRule }) {
    const addUnless = (feature: string, group: Rule | AtRule, copy: Rule | AtRule) =>
      group.after(new AtRule({ name: 'supports', params: `not (${feature})`, nodes: [copy] }));

    root.walkDecls('content', (declaration) => {
      const [, sign] = signWithText.exec(declaration.value) ?? [];
      if (sign) declaration.cloneBefore({ value: sign });
    });

    const groups: (Rule | AtRule)[] = [];
    root.walkRules((rule) => void (isKeyframes(rule.parent) || groups.push(rule)));
    root.walkAtRules('keyframes', (rule) => void groups.push(rule));
    for (const group of groups) {
      const copy = group.clone();
      const rules = copy.type === 'rule' ? [copy] : (copy.nodes as Rule[]);
      if (rules.map(joinTransforms).some(Boolean)) addUnless('translate: 0', group, copy);
    }

    root.walkRules((rule) => {
      const mixes = listDeclarations(rule).filter(({ value }) => value.includes('color-mix('));
      if (!mixes.length) return;
      const nodes = mixes.map((declaration) => declaration.clone({ value: replaceMix(declaration) }));
      addUnless('color: color-mix(in srgb, red, red)', rule, rule.clone({ nodes: [] }).append(nodes));
    });

    root.walkDecls('scrollbar-width', (declaration) => {
      if (declaration.value !== 'none') return;
      const rule = declaration.parent as Rule;
      const selectors = rule.selectors.map((selector) => `${selector}::-webkit-scrollbar`);
      rule.after(rule.clone({ selectors, nodes: [] }).append(declaration.clone({ prop: 'display' })));
    });
  },
};

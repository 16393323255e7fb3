import type { AtRule, Container, Declaration, Plugin, Rule } from 'postcss';

/** In the order in which engines apply them. */
const transforms = ['translate', 'rotate', 'scale', 'transform'];

/** A sign and, behind a slash, what screen readers say in its place. */
const signWithText = /^(.*\S)\s*\/\s*(?:"[^"]*"|'[^']*')$/;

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
      if (!rules.map(joinTransforms).some(Boolean)) continue;
      const condition = new AtRule({ name: 'supports', params: 'not (translate: 0)' });
      condition.append(copy);
      group.after(condition);
    }
  },
};

import { escapeRegExp } from '../../foundation/utils';

/** Compiles `/name/:required/:optional?` into an expression for the whole path. */
export function compileRoutePattern(pattern: string): RegExp {
  const segments = pattern.split('/').filter(Boolean);
  const parts = segments.map((segment) => {
    const [, name, isOptional] = /^:(\w+)(\?)?$/.exec(segment) ?? [];
    if (!name) return `/${escapeRegExp(segment)}`;
    return isOptional ? `(?:/(?<${name}>[^/]+))?` : `/(?<${name}>[^/]+)`;
  });
  return new RegExp(`^${parts.join('')}$`);
}

function decodeSegment(text: string): string {
  try {
    return decodeURIComponent(text);
  } catch {
    return text;
  }
}

/** The decoded groups of the route in the path, or null when it is another one. */
export function matchRoute(
  route: string | RegExp,
  path: string,
): { groups: Record<string, string | undefined> | undefined } | null {
  const expression = typeof route === 'string' ? compileRoutePattern(route) : route;
  const match = expression.exec(path);
  if (!match) return null;
  if (!match.groups) return { groups: undefined };
  const groups = Object.entries(match.groups).map(([name, text]) => [name, text && decodeSegment(text)]);
  return { groups: Object.fromEntries(groups) as Record<string, string | undefined> };
}

/*
 * Checks the rules that hold for all roles, whatever they serve. Routes are called directly with
 * made-up requests, past matching and body reading, and may fail only with a `RequestError`;
 * anything else counts as a crash. One context serves all of them, so what one route stores is
 * there for the next.
 */
import { describe, expect, test } from 'vitest';
import { createContext } from './createContext';
import { roles } from '../roles';
import { joinRoles, RequestError, type SandboxRequest } from './routes';

const context = createContext(() => Date.now());

test('a route that two subjects claim is refused, whatever they call its segments', () => {
  // Both patterns reduce to `GET /a/:`. The error comes when the joined role is called, not from
  // `joinRoles`.
  const role = joinRoles([() => ({ 'GET /a/:id': () => ({}) }), () => ({ 'GET /a/:name': () => ({}) })]);
  expect(() => role(context)).toThrow('registered twice');
});

describe.each(Object.entries(roles))('the role %s', (_name, role) => {
  test('takes nonsense as the fault of whoever asks', async () => {
    const crashes: string[] = [];
    for (const [pattern, route] of Object.entries(role(context))) {
      for (const value of ['x', '-1', '5e13', '__proto__']) {
        // Both bodies would pass the server's own JSON check, so routes can really receive them.
        for (const body of [{}, [null]]) {
          const names = [...pattern.matchAll(/:(\w+)/g)].map(([, name]) => name!);
          const request: SandboxRequest = {
            method: pattern.split(' ')[0]!,
            path: `/${value}`,
            params: Object.fromEntries([...names, 'rest'].map((name) => [name, value])),
            query: new URLSearchParams(),
            headers: {},
            origin: 'http://localhost/sandbox/role',
            body: Buffer.from(JSON.stringify(body)),
            json: <Body>() => body as Body,
          };
          try {
            await route(request);
          } catch (error) {
            if (!(error instanceof RequestError)) crashes.push(`${pattern} with ${value}: ${String(error)}`);
          }
        }
      }
    }
    // The set merges the same crash under both bodies.
    expect([...new Set(crashes)]).toEqual([]);
  });
});

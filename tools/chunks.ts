import { resolve } from 'node:path';
import type { Rolldown } from 'vite';
import { startScreens } from '../core/framework/startScreens.ts';

const root = resolve(import.meta.dirname, '..');

/** What the page loads before anything else. */
const firstUnits = ['core/start.ts', 'core/index.ts', 'tessera/index.ts'];

const startUnits = [
  'core/framework/plugin-classes/mountComponent.ts',
  ...startScreens.map((ident) => `plugins/${ident}/index.ts`),
];

/** Code of so many screens is worth its bytes to those that can do without it, too. */
const commonUsers = 8;
/** A file smaller than this takes a poor line longer to ask for than to bring. */
const worthAskingBytes = 12_000;

/** The units and all that they import. */
function collect(units: string[], build: Rolldown.ChunkingContext): Set<string> {
  const found = new Set(units.map((path) => resolve(root, path)));
  for (const id of found) build.getModuleInfo(id)?.importedIds.forEach((imported) => found.add(imported));
  return found;
}

/**
 * Which code travels together. Left to itself, the bundler makes a file of each set of screens that share something:
 * dozens of small ones for a single screen, which a poor line with HTTP/1.1 brings six at a time.
 */
export function groupChunks(): Rolldown.CodeSplittingOptions {
  let first: Set<string> | undefined;
  let start: Set<string> | undefined;
  const nameLater =
    (name: string): Rolldown.CodeSplittingNameFunction =>
    (id, build) => {
      first ??= collect(firstUnits, build);
      return first.has(id) || id.startsWith('\0') ? null : name;
    };
  const nameStart = nameLater('start');
  return {
    // The core and the map would come along.
    includeDependenciesRecursively: false,
    groups: [
      { name: (id, build) => ((start ??= collect(startUnits, build)).has(id) ? nameStart(id, build) : null) },
      { name: nameLater('common'), minShareCount: commonUsers },
      {
        name: nameLater('shared'),
        minShareCount: 2,
        entriesAware: true,
        entriesAwareMergeThreshold: worthAskingBytes,
      },
    ],
  };
}

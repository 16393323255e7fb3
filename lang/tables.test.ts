import { describe, expect, test } from 'vitest';
import { supportedLanguages } from '../core/foundation/page/rootScope';
import { supportedLangFiles } from '../core/foundation/texts/trans';

type Table = Record<string, string>;

const files = import.meta.glob<{ default: Table }>(['./**/*.ts', '!./textKeys.ts', '!./**/*.test.ts'], {
  eager: true,
});

const markOf = /\{\{?.*?\}?\}|\[\w+\]|<[^>]*>/g;

/** What a translation takes over as it stands: placeholders and tags, each as often. */
const readMarks = (text: string) => (text.match(markOf) ?? []).sort();

describe('texts', () => {
  test('every group has its English table', () => {
    const english = Object.keys(files).filter((path) => path.endsWith('/en.ts'));
    expect(english.sort()).toEqual(
      ['./en.ts', ...supportedLangFiles.map((group) => `./${group}/en.ts`)].sort(),
    );
  });

  test.each(Object.entries(files).filter(([path]) => !path.endsWith('/en.ts')))(
    '%s says the same as the English table',
    (path, { default: table }) => {
      const [, folder, lang] = /^(.*\/)(.*)\.ts$/.exec(path)!;
      expect(supportedLanguages).toContain(lang);
      const english = files[`${folder}en.ts`]!.default;
      expect(Object.keys(table).sort()).toEqual(Object.keys(english).sort());
      for (const key in english) {
        expect(table[key]!.trim(), key).not.toBe('');
        expect([key, ...readMarks(table[key]!)]).toEqual([key, ...readMarks(english[key]!)]);
      }
    },
  );
});

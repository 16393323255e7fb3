/*
 * Checks the merging of lists with short words whose letters are the entries. The first table
 * makes one change in a newest list; the second joins two changes and merges the result into
 * either list that the account may hold by then.
 */
import { expect, test } from 'vitest';
import { joinChanges, mergeChange } from './mergeChange';

const split = (text: string) => [...text];

// Columns: newest, before, after, merged. In the move row, "a", "b" and "c" refill their slots in
// the order "cab" while "x" keeps its own: "axbc" becomes "cxab".
test.each([
  ['adds at the end what was added there', 'abx', 'ab', 'abc', 'abxc'],
  ['adds before what follows', 'xab', 'ab', 'cab', 'xcab'],
  ['removes only what the user has removed', 'abcx', 'abc', 'ac', 'acx'],
  ['brings nothing back that others have removed', 'ax', 'abc', 'abcd', 'axd'],
  ['moves what the user has moved', 'axbc', 'abc', 'cab', 'cxab'],
  ['leaves an order that only others have changed', 'cba', 'abc', 'abcd', 'cbad'],
  ['adds nothing twice', 'ac', 'a', 'abc', 'abc'],
  ['begins from nothing', 'x', '', 'ab', 'xab'],
])('a change of a list %s', (_, newest, before, after, merged) => {
  const change = { before: split(before), value: split(after) };
  expect(mergeChange(split(newest), change)).toEqual(split(merged));
});

test.each([
  ['removed again', 'a', 'ab', 'a', 'a'],
  ['added again', 'ab', 'a', 'ab', 'ab'],
  ['added again elsewhere', 'abc', 'ac', 'bac', 'bac'],
])(
  'what was %s is so in the end, whether or not the account has heard of the first change',
  (_, ...states) => {
    const [before, between, after, expected] = states.map(split);
    // For "a", "ab", "a" the joined `before` must still hold "b", or merging into "ab" would keep
    // it.
    const joined = joinChanges({ before, value: between }, { before: between, value: after });
    for (const newest of [before, between]) expect(mergeChange(newest, joined)).toEqual(expected);
  },
);

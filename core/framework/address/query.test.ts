/*
 * Checks who may write the search box: another owner's text waits during a claim and shows after
 * the reset.
 */
import { expect, test } from 'vitest';
import { store } from '../../foundation/settings/store';
import * as query from './query';

test('the name of a place that comes while the user types waits until they are done', () => {
  query.set('Bern', 'detail');
  query.claim('search');
  store.set('searchInputValue', 'zur');
  query.set('Thun', 'detail');
  query.claim('search');
  expect(query.get()).toBe('zur');
  query.reset('search');
  expect(query.get()).toBe('Thun');

  query.claim('search');
  expect(query.get()).toBe('');
  query.reset('search');
  expect(query.get()).toBe('Thun');

  // `detail` takes its waiting `Biel` back while `search` holds the box, so the last reset leaves
  // it empty.
  query.claim('search');
  query.set('Biel', 'detail');
  query.reset('detail');
  query.reset('search');
  expect(query.get()).toBe('');
});

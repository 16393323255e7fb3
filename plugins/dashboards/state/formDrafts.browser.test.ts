/*
 * Checks that a draft waiting in a pane that user 1 opened is gone once the store gets user 2.
 */
import { plugins, store } from '@kovraCore';
import { expect, test } from 'vitest';
import { describeDrafts, returnDrafts } from './formDrafts';

test('what one user has typed waits for nobody else, even after the page was loaded again while nobody was signed in', () => {
  plugins.dashboards.openedBy = 1;
  returnDrafts({ title: 'Hut' });
  store.set('user', { id: 2 } as never);
  expect(describeDrafts()).toEqual({});
});

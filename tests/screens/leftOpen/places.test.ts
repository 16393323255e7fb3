import { test } from 'vitest';
import { askDataNode } from '../../support/userData';
import { leaveOpen } from './leaveOpen';

test('what is known of places, left open for hours, is that of a fresh page or says that it is old', () =>
  leaveOpen('places', {
    // Between the first two, the models that show have a new run.
    times: ['2026-01-20T09:10Z', '2026-01-20T11:10Z', '2026-01-20T13:10Z'],
    path: '/#?radar,50.1,14.4,7',
    meanwhile: (user, appUrl) => {
      const favourite = { type: 'fav', title: 'Added elsewhere', lat: 50.1, lon: 14.4 };
      return askDataNode(user, '/users/v1/data/favs', favourite, appUrl);
    },
  }));

/*
 * Compares the descriptions with the overlays that the core knows and with the HTML filter, then
 * asks the web site for the logos of the providers. The second test needs the network.
 */
import { rootScope, servers } from '@kovraCore';
import { expect, test } from 'vitest';
import { filterHtml, proseHtml } from '../../shared/ui/safe-html/index';
import { getLogoFile, models } from './models';
import { overlaysDesc } from './overlaysDesc';
import { poisDesc } from './poisDesc';

test('every layer of weather is described, in markup that the filter leaves whole', () => {
  // The list is exact in both directions: a new overlay without a text fails the test, and so does
  // a text for one of these five until its name is removed here. Sorting makes the order of the
  // overlays irrelevant, and filter has already made a copy, so the core's own list is not
  // reordered.
  expect(rootScope.overlays.filter((ident) => !overlaysDesc[ident]).sort()).toEqual([
    'avalancheDanger',
    'flightDangers',
    'heatmaps',
    'hurricanes',
    'topoMap',
  ]);
  for (const html of Object.values({ ...overlaysDesc, ...poisDesc })) {
    // The filter adds these two attributes to links, so they are taken out before comparing. Any
    // other difference means that it dropped or rewrote something in a description.
    expect(filterHtml(html, proseHtml).replaceAll(' target="_blank" rel="noopener noreferrer"', '')).toBe(
      html,
    );
  }
});

test("every provider's logo is on the web site", async () => {
  // Many models share a logo, so the set asks for each file once.
  for (const file of new Set(Object.values(models).map(getLogoFile))) {
    const { status } = await fetch(`${servers.webSite}/img/providers/${file}`);
    // The file name is compared along with the status so that a failure tells which logo it was.
    expect([file, status]).toEqual([file, 200]);
  }
});

/*
 * Runs colour scales against the browser's store of users' gradients, all under the key `test`.
 * Scales created before `init()` wait in a queue, while later ones look up their gradient at once.
 * The first test makes that switch for the whole module, so the later ones, which wait for a
 * look-up without calling `init()`, depend on it. What a test leaves in the store is seen by the
 * next, hence the removals at the end.
 */
import { expect, test, vi } from 'vitest';
import { customColorsIdb } from '../foundation/collections/idbInstances';
import { broadcast } from '../foundation/events/broadcast';
import { Color, init, type NumericGradient } from './Color';

const create = () =>
  new Color({
    ident: 'test',
    steps: 2,
    default: [
      [0, 'rgb(0,0,0)'],
      [1, 'rgb(0,0,0)'],
    ],
  });

/**
 * Its range of 5 to 9 differs from the default's 0 to 1, so `min` and `max` also tell which
 * gradient is in use. The value 7 is inside this one and beyond the default, which gives its last
 * colour, black.
 */
const white: NumericGradient = [
  [5, [255, 255, 255, 255]],
  [9, [255, 255, 255, 255]],
];

test("a map drawn before a user's own gradient is known is drawn anew with it", async () => {
  await customColorsIdb.put('test', { id: 'test', gradient: white });
  const color = create();
  // This first look-up also builds the black table, which the scale must drop once the saved
  // gradient arrives.
  const drawn = [color.color(7)];
  broadcast.on('redrawLayers', () => drawn.push(color.color(7)));
  const repaintLegends = vi.fn();
  broadcast.on('metricChanged', repaintLegends);
  init();
  // `metricChanged` is emitted after `redrawLayers`, so by then the second colour has been drawn.
  await expect.poll(() => repaintLegends).toHaveBeenCalledOnce();
  expect(drawn).toEqual(['rgb(0,0,0)', 'rgb(255,255,255)']);
  await color.removeCustomColor();
});

test("a user's own gradient replaces the scale's until it is removed", async () => {
  const color = create();
  expect(color.customColorsLoaded).toBe(false);
  await expect.poll(() => color.customColorsLoaded).toBe(true);
  expect([color.hasCustomColor(), color.max]).toEqual([false, 1]);

  await color.setCustomColor(white, false);
  expect([color.color(7), color.min, color.max]).toEqual(['rgb(255,255,255)', 5, 9]);
  // The gradient was never stored, so reading the store again brings the default back.
  await color.reloadCustomColor();
  expect(color.color(7)).toBe('rgb(0,0,0)');

  await color.setCustomColor(white);
  const nextRun = create();
  await expect.poll(() => nextRun.hasCustomColor()).toBe(true);
  const table = nextRun.getColor();
  await nextRun.reloadCustomColor();
  // An equal gradient keeps the same table object, so nobody who compares tables sees a change.
  expect(nextRun.getColor()).toBe(table);

  await color.removeCustomColor();
  expect([color.hasCustomColor(), color.color(7), color.max]).toEqual([false, 'rgb(0,0,0)', 1]);
  // The other scale keeps its copy of the removed gradient until it reads the store again.
  await nextRun.reloadCustomColor();
  expect(nextRun.hasCustomColor()).toBe(false);
});

test("a user's own gradient comes back once the palette that stands in for it is given up", async () => {
  const black = [
    [5, [0, 0, 0, 255]],
    [9, [0, 0, 0, 255]],
  ];
  await customColorsIdb.put('test', { id: 'test', gradient: black as never, own: white });
  const color = create();
  const shown: unknown[] = [];
  // The first removal stores `own` as the gradient, without an `own` of its own; the second finds
  // none and deletes the record.
  for (const _ of [1, 2]) {
    await color.removeCustomColor();
    shown.push(color.getColorGradient());
  }
  expect(shown).toEqual([white, color.defaultColorGradient]);
});

// Each row holds one argument, hence the outer brackets: an empty list, an empty stop, a colour
// without alpha, an object and no gradient at all.
test.each([[[]], [[null]], [[[1, [0, 0, 0]]]], [{ a: 1 }], [undefined]])(
  'a scale keeps its own colours where the account has %j',
  async (gradient) => {
    await customColorsIdb.put('test', { id: 'test', gradient } as never);
    const color = create();
    await color.reloadCustomColor();
    expect([color.hasCustomColor(), color.max, color.color(0)]).toEqual([false, 1, 'rgb(0,0,0)']);
  },
);

test('a palette that the account keeps stays on the map', async () => {
  const black = [[5, [0, 0, 0, 255]]] as never;
  await customColorsIdb.put('test', { id: 'test', gradient: black, own: white });
  const color = create();
  await color.reloadCustomColor();
  // Only now does writing fail, after the record is in place. As the record has an `own`, removal
  // writes it back with `put`, and the error must come before the scale changes what it shows.
  const put = vi.spyOn(customColorsIdb, 'put').mockRejectedValue(new Error('offline'));
  await expect(color.removeCustomColor()).rejects.toThrow();
  put.mockRestore();
  expect(color.getColorGradient()).toEqual(black);
});

import type { Page } from 'playwright';
import type * as core from '../../core/index';

declare const K: typeof core;
declare global {
  /** What the map has been asked to show, in the order of time. */
  var wishes: (Wish & { from: number })[];
  var movedAt: number;
}

/** What a user reads off the controls, and takes the map for. */
export interface Wish {
  overlay: string;
  product: string;
  level: string;
  timestamp: number;
}

interface SeenWish extends Wish {
  /** For how long something else has been asked for. */
  overMs: number;
}

export interface MapSight {
  /** On a grid of points over the map. */
  colors: [red: number, green: number, blue: number][];
  /** The temperature of each town that shows one. */
  temperatures: Record<string, string>;
  /** The picker's number. */
  value: string | undefined;
  /** For how long the map has been at this place. */
  restMs: number;
  view: [lat: number, lon: number, zoom: number];
  /** What was asked for, the newest first. */
  wishes: SeenWish[];
  /** The address of a picture, for the report. */
  picture: string;
}

/** Notes from now on what is asked for, and when. */
export const watchWishes = (page: Page): Promise<void> =>
  page.evaluate(() => {
    let timer: ReturnType<typeof setTimeout> | undefined;
    const note = () => {
      timer = undefined;
      wishes.push({
        overlay: K.store.get('overlay'),
        product: K.store.get('product'),
        level: K.store.get('level'),
        timestamp: K.store.get('timestamp'),
        from: performance.now(),
      });
    };
    globalThis.wishes = [];
    note();
    // An overlay brings its product and level with it.
    for (const key of ['overlay', 'product', 'level', 'timestamp'] as const)
      K.store.on(key, () => void (timer ??= setTimeout(note)));
    globalThis.movedAt = 0;
    K.map.map.on('moveend', () => void (movedAt = performance.now()));
  });

/** What is on the map now: waits for nothing but what the app had to do by now, and for its frame. */
export const readMap = (page: Page): Promise<MapSight> =>
  page.evaluate(async () => {
    const now = performance.now();
    const nextFrame = () => new Promise((done) => requestAnimationFrame(() => setTimeout(done)));
    await new Promise((done) => setTimeout(done));
    await nextFrame();
    await nextFrame();

    const map = document.querySelector('#map-container')!;
    const picture = document.createElement('canvas');
    Object.assign(picture, { width: innerWidth / 2, height: innerHeight / 2 });
    const context = picture.getContext('2d', { willReadFrequently: true })!;
    for (const canvas of map.querySelectorAll('canvas')) {
      if (!canvas.width || !canvas.checkVisibility({ visibilityProperty: true, opacityProperty: true }))
        continue;
      const { left, top, width, height } = canvas.getBoundingClientRect();
      context.drawImage(canvas, left / 2, top / 2, width / 2, height / 2);
    }
    const { data, width, height } = context.getImageData(0, 0, picture.width, picture.height);
    const colors: MapSight['colors'] = [];
    const gapPixels = 12;
    for (let y = gapPixels / 2; y < height; y += gapPixels) {
      for (let x = gapPixels / 2; x < width; x += gapPixels) {
        const at = 4 * (y * width + x);
        colors.push([data[at]!, data[at + 1]!, data[at + 2]!]);
      }
    }

    const temperatures: MapSight['temperatures'] = {};
    // Where they have no use, some towns keep those from before, out of sight.
    if (K.cityLabels.cityLabels.temperaturesShown) {
      for (const { dataset } of map.querySelectorAll<HTMLElement>('[data-temp]'))
        temperatures[dataset.label!] = dataset.temp!;
    }
    // While a film plays, time moves with every frame, but each of these shares its weather.
    const shared = new Map<string, SeenWish>();
    for (const [index, wish] of wishes.entries()) {
      const halfHour = Math.floor(wish.timestamp / 1_800_000);
      const key = [wish.overlay, wish.product, wish.level, halfHour].join();
      shared.delete(key);
      shared.set(key, { ...wish, overMs: Math.max(0, now - (wishes[index + 1]?.from ?? now)) });
    }
    const value = document.querySelector(
      '.picker-flag .value, #plugin-picker-mobile .value, .globe-picker .value',
    );
    const { lat, lng } = K.map.map.getCenter();
    return {
      colors,
      temperatures,
      value: value?.textContent.replace(/\s+/g, ' ').trim() || undefined,
      restMs: now - movedAt,
      view: [lat, lng, K.map.map.getZoom()] as MapSight['view'],
      wishes: [...shared.values()].reverse(),
      picture: picture.toDataURL(),
    };
  });

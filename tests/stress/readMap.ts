import type { Page } from 'playwright';
import type * as core from '../../core/index';

declare const K: typeof core;
declare global {
  /** What the map has been asked to show, in the order of time. */
  var wishes: (Wish & { from: number; heardAt?: number })[];
  var movedAt: number;
  /** The newest choice has not reached all layers yet, so no loader tells of them. */
  var isBeingDrawn: boolean;
}

/** What a user reads off the controls, and takes the map for. */
export interface Wish {
  overlay: string;
  product: string;
  level: string;
  /** The band of heights of such layers as icing. */
  levelsRange: string;
  timestamp: number;
}

interface SeenWish extends Wish {
  ageMs: number;
  /** For how long the layers have known that something else is asked for. */
  overMs: number;
}

export type Color = [red: number, green: number, blue: number];
type Vectors = { tiles: unknown[]; params: { fullPath: string } } | null;

export interface MapSight {
  /** On a grid of points over the map; null where an isoline covers it. */
  colors: (Color | null)[];
  /** The least and the greatest of each channel around these points. */
  nearby: [least: Color, greatest: Color][];
  /** The points of the isolines, as indices of a picture of so many columns; also those that can hardly be seen. */
  lines: { points: number[]; allPoints: number[]; columns: number };
  /** The data that the particles follow, also while these are hidden. On the globe the old ones go on for a moment. */
  flows: string[];
  /** The map shows that it loads, or says that something has failed. */
  tellsOfGaps: boolean;
  /** The temperature of each town that shows one. */
  temperatures: Record<string, string>;
  /** The picker's number. */
  value: string | undefined;
  /** For how long the map has been at this place. */
  restMs: number;
  /** The globe has its scale in place of a zoom. */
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
      clearTimeout(timer);
      timer = undefined;
      const wish: (typeof wishes)[number] = {
        overlay: K.store.get('overlay'),
        product: K.store.get('product'),
        level: K.store.get('level'),
        levelsRange: K.store.get('levelsRange'),
        timestamp: K.store.get('timestamp'),
        from: performance.now(),
      };
      wishes.push(wish);
      // The app tells its layers after as long, and on a busy page both come late.
      setTimeout(() => (wish.heardAt = performance.now()), 100);
    };
    globalThis.wishes = [];
    note();
    // An overlay brings its product and level with it.
    for (const key of ['overlay', 'product', 'level', 'levelsRange'] as const)
      K.store.on(key, () => void (timer ??= setTimeout(note)));
    // On a busy page a film may go on before any timer runs, and what was drawn meanwhile was asked for, too.
    K.store.on('timestamp', note);
    globalThis.movedAt = 0;
    K.map.map.on('moveend', () => void (movedAt = performance.now()));
    globalThis.isBeingDrawn = false;
    K.broadcast.on('paramsChanged', () => void (isBeingDrawn = true));
    // Another step within the same hour is drawn without being announced.
    const findStep = () => K.store.get('calendar')?.ts2path(K.store.get('timestamp'));
    let step = findStep();
    K.store.on('timestamp', () => {
      isBeingDrawn ||= findStep() !== step;
      step = findStep();
    });
    // The weather's layer also tells of its own tiles.
    K.broadcast.on('redrawFinished', (params) => void (isBeingDrawn &&= 'fullPath' in params));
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
    const { engineMap } = K.map.map;
    type Drawing = { _picture?: { _canvas: HTMLCanvasElement }; newData?: Vectors; data?: Vectors };
    const findDrawing = (isWanted: (drawing: Drawing, id: string) => unknown) =>
      engineMap
        .getLayersOrder()
        .map((id) => [(engineMap.getLayer(id) as { implementation?: Drawing }).implementation, id] as const)
        .find(([drawing, id]) => drawing && isWanted(drawing, id))?.[0];

    const readPicture = () => context.getImageData(0, 0, picture.width, picture.height);
    const readCanvas = (canvas: HTMLCanvasElement) => {
      context.clearRect(0, 0, picture.width, picture.height);
      context.drawImage(canvas, 0, 0, picture.width, picture.height);
      return readPicture().data;
    };
    /** How much an isoline changes of each pixel. */
    const lineStrengths = new Uint8Array(picture.width * picture.height);
    const isGlobe = K.store.get('mapLibrary') === 'globe';
    const isolines = findDrawing(({ _picture }) => _picture?._canvas.matches('.isolines-layer'));
    if (isGlobe) {
      const [bare, lined] = [readCanvas(drawnGlobe.bare), readCanvas(drawnGlobe.lined)];
      for (const [at, byte] of lined.entries()) {
        const pixel = at >> 2;
        lineStrengths[pixel] = Math.max(lineStrengths[pixel]!, Math.abs(byte - bare[at]!));
      }
    } else if (isolines) {
      const lineData = readCanvas(isolines._picture!._canvas);
      for (const pixel of lineStrengths.keys()) lineStrengths[pixel] = lineData[4 * pixel + 3]!;
    }
    const allPoints = [...lineStrengths.keys()].filter((pixel) => lineStrengths[pixel]);
    const points = allPoints.filter((pixel) => lineStrengths[pixel]! > 10);
    context.clearRect(0, 0, picture.width, picture.height);

    for (const canvas of map.querySelectorAll('canvas')) {
      if (!canvas.width || !canvas.checkVisibility({ visibilityProperty: true, opacityProperty: true }))
        continue;
      const { left, top, width, height } = canvas.getBoundingClientRect();
      context.drawImage(canvas, left / 2, top / 2, width / 2, height / 2);
    }
    const { data, width, height } = readPicture();
    const readColor = (x: number, y: number): Color => {
      const at = 4 * (y * width + x);
      return [data[at]!, data[at + 1]!, data[at + 2]!];
    };
    const colors: MapSight['colors'] = [];
    const nearby: MapSight['nearby'] = [];
    const gapPixels = 12;
    for (let y = gapPixels / 2; y < height; y += gapPixels) {
      for (let x = gapPixels / 2; x < width; x += gapPixels) {
        const color = readColor(x, y);
        const [least, greatest]: MapSight['nearby'][number] = [[...color], [...color]];
        for (let down = -gapPixels; down <= gapPixels; down += 2) {
          for (let right = -gapPixels; right <= gapPixels; right += 2) {
            if (Math.min(x + right, y + down) < 0 || x + right >= width || y + down >= height) continue;
            for (const [channel, value] of readColor(x + right, y + down).entries()) {
              least[channel] = Math.min(least[channel]!, value);
              greatest[channel] = Math.max(greatest[channel]!, value);
            }
          }
        }
        colors.push(lineStrengths[y * width + x]! > 0 ? null : color);
        nearby.push([least, greatest]);
      }
    }

    const particles = findDrawing((_, id) => id === 'gl-particles');
    const vectors = particles?.newData ?? particles?.data;
    const flows = vectors?.tiles.length ? [vectors.params.fullPath] : [];
    const temperatures: MapSight['temperatures'] = {};
    for (const { dataset } of map.querySelectorAll<HTMLElement>('[data-temp]'))
      temperatures[dataset.label!] = dataset.temp!;
    // While a film plays, time moves with every frame, but each of these shares its weather.
    const shared = new Map<string, SeenWish>();
    for (const [index, wish] of wishes.entries()) {
      const halfHour = Math.floor(wish.timestamp / 1_800_000);
      const key = [wish.overlay, wish.product, wish.level, wish.levelsRange, halfHour].join();
      const ageMs = shared.get(key)?.ageMs ?? now - wish.from;
      shared.delete(key);
      shared.set(key, { ...wish, ageMs, overMs: Math.max(0, now - (wishes[index + 1]?.heardAt ?? now)) });
    }
    const value = document.querySelector(
      '.picker-flag .value, #plugin-picker-mobile .value, .globe-picker .value',
    );
    const { lat, lng } = K.map.map.getCenter();
    const { tilt, rotation, scale } = isGlobe ? getGlobe().control : { tilt: 0, rotation: 0, scale: 0 };
    const toDegrees = (radians: number) => (radians * 180) / Math.PI;
    return {
      colors,
      nearby,
      lines: { points, allPoints, columns: width },
      flows: isGlobe ? drawnGlobe.flows : flows,
      tellsOfGaps: K.store.get('tileLayerLoaderPresent') || document.querySelector('.load-failure') !== null,
      temperatures,
      value: value?.textContent.replace(/\s+/g, ' ').trim() || undefined,
      restMs: now - movedAt,
      view: isGlobe
        ? [toDegrees(tilt), toDegrees(rotation), scale]
        : ([lat, lng, K.map.map.getZoom()] as MapSight['view']),
      wishes: [...shared.values()].reverse(),
      picture: picture.toDataURL(),
    };
  });

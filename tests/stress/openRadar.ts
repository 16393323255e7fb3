import type { Page } from 'playwright';
import type * as core from '../../core/index';
import { openApp, waitUntilDrawn } from '../support/openApp';
import { Picture } from './Picture';
import { keepDrawings } from './readSight';
import { type FixedDay, patienceMs } from './serveOnFixedDay';

declare const K: typeof core;
declare global {
  /** What the player has been asked to show, in the order of time. */
  var radarWishes: (RadarWish & { from: number })[];
  /** Since when there has been no picture of the player's time, if there is none. */
  var strayedAt: number | undefined;
  /** Since when a picture of another time has stood there, if one does. */
  var outdatedAt: number | undefined;
  /** Since when place and layers have been the same. */
  var placedAt: number;
}

interface Frames {
  isArchive: boolean;
  dataTsArray: number[];
}

export type RadarKind = 'phone' | 'desktop';

/** What a user reads off the player, and takes the map for. */
export interface RadarWish {
  overlay: string;
  /** The start of the archive's day; null in the present. */
  dayTs: number | null;
  ts: number;
  isPlaying: boolean;
  isUnderRadar: boolean;
  satelliteMode: core.StoreValues['satelliteMode'];
  hasLightning: boolean;
}

export interface SeenRadarWish extends RadarWish {
  /** For how long something else has been asked for. */
  overMs: number;
}

/** Small, for the maps are drawn in software. */
const desktop = { width: 900, height: 600 };

/** A page with radar or satellite and nothing else on its map, whose clock stands still. */
export async function openRadar(
  day: FixedDay,
  kind: RadarKind,
  prepare?: (page: Page) => Promise<unknown>,
): Promise<{ page: Page; close: () => Promise<void> }> {
  const app = await openApp(
    '/#?radar,52,4,5',
    kind,
    async (page) => {
      page.setDefaultTimeout(patienceMs);
      await Promise.all([day.stopClockOf(page), keepDrawings(page)]);
      if (kind === 'desktop') await page.setViewportSize(desktop);
      await prepare?.(page);
    },
    { context: { baseURL: day.url, deviceScaleFactor: 0.5, timezoneId: 'Europe/Zurich' } },
  );
  await waitUntilDrawn(app);
  await app.page.evaluate(() => {
    K.baseMap.removeBasemap();
    const { store } = K;
    const minuteMs = 60_000;
    const note = () => {
      radarWishes.push({
        overlay: store.get('overlay'),
        dayTs: store.get('archiveOn') ? store.get('archiveTimestamp') : null,
        ts: store.get('radsatTimestamp'),
        isPlaying: store.get('radarPlusAnimationRange') !== null,
        isUnderRadar: store.get('satelliteRadarEnabled'),
        satelliteMode: store.get('satelliteMode'),
        hasLightning: store.get('blitzOn'),
        from: performance.now(),
      });
      watch();
    };
    /** The picture may be that of a frame beside the time, but not one of another day. */
    const isOfTime = ({ ts, dayTs, overlay, isUnderRadar }: RadarWish) => {
      const pictureTs = store.get('lastRenderedTimestamp');
      if (pictureTs === null) return false;
      const isOfDay =
        dayTs === null ? ts > Date.now() - 1600 * minuteMs : ts >= dayTs && ts <= dayTs + 1500 * minuteMs;
      const shown = [
        (overlay === 'radar' || isUnderRadar) && store.get('radarCalendar'),
        overlay === 'satellite' && store.get('satelliteCalendar'),
      ].filter(Boolean) as unknown as Frames[];
      const playedMs =
        { short: 5, medium: 15, long: 60 }[store.get('radarPlusAnimationRange') ?? 'short'] * minuteMs;
      const before = shown.map(({ dataTsArray }) => dataTsArray.findLast((frameTs) => frameTs < ts) ?? ts);
      const after = shown.map(({ dataTsArray }) => dataTsArray.find((frameTs) => frameTs > ts) ?? ts);
      return (
        isOfDay &&
        pictureTs >= Math.min(...before, ts - playedMs) &&
        pictureTs <= Math.max(...after, ts + playedMs)
      );
    };
    const watch = () => {
      const isRight = isOfTime(radarWishes.at(-1)!);
      const isOther = !isRight && store.get('lastRenderedTimestamp') !== null;
      globalThis.strayedAt = isRight ? undefined : (strayedAt ?? performance.now());
      globalThis.outdatedAt = isOther ? (outdatedAt ?? performance.now()) : undefined;
    };
    const place = () => void (globalThis.placedAt = performance.now());
    globalThis.radarWishes = [];
    globalThis.strayedAt = globalThis.outdatedAt = undefined;
    note();
    place();
    const keys = [
      'overlay',
      'archiveOn',
      'archiveTimestamp',
      'radsatTimestamp',
      'radarPlusAnimationRange',
      'satelliteRadarEnabled',
      'satelliteMode',
      'blitzOn',
    ] as const;
    for (const key of keys) store.on(key, note);
    for (const key of ['overlay', 'satelliteRadarEnabled'] as const) store.on(key, place);
    K.map.map.on('moveend', place);
    for (const key of ['lastRenderedTimestamp', 'radarCalendar', 'satelliteCalendar'] as const)
      store.on(key, watch);
  });
  return app;
}

const layers = ['radar', 'satellite', 'lightning'] as const;
export type Layer = (typeof layers)[number];

export interface RadarSight {
  /** What the player draws now: nothing, or one layer alone. */
  drawn: { nothing: Picture } & Partial<Record<Layer, Picture>>;
  /** What was asked for, the newest first. */
  asked: SeenRadarWish[];
  /** The time of these pictures by what the player tells the rest of the app; null without one. */
  pictureTs: number | null;
  /** That of what stood on the screen just before. */
  screenTs: number | null;
  /** For how long there has been none of the player's time. */
  strayMs: number;
  /** For how long one of another time has stood there. */
  outdatedMs: number;
  /** For how long place and layers have been the same. */
  placedMs: number;
  /** The time as the player writes it; empty while it has no timeline. */
  label: string;
  /** The player shows that it loads, or says that something has failed. */
  tellsOfGaps: boolean;
  view: [lat: number, lon: number, zoom: number];
  /** What the page's clock shows. */
  clock: number;
}

/** What the player shows now: waits for nothing but what it had to do by now, and for its frame. */
export async function readRadar(page: Page): Promise<RadarSight> {
  const { drawn, ...told } = await page.evaluate(async (layers) => {
    // What is due later may still be missing from the frame.
    const now = performance.now();
    const nextFrame = () => new Promise((done) => requestAnimationFrame(() => setTimeout(done)));
    await new Promise((done) => setTimeout(done));
    await nextFrame();
    await nextFrame();

    const { engineMap } = K.map.map;
    const getAge = (since: number | undefined) => (since === undefined ? 0 : Math.max(now - since, 1));
    const [strayMs, outdatedMs] = [getAge(strayedAt), getAge(outdatedAt)];
    const placedMs = now - placedAt;
    const screenTs = K.store.get('lastRenderedTimestamp');
    const shown = engineMap
      .getLayersOrder()
      .filter((id) => engineMap.getLayoutProperty(id, 'visibility') !== 'none');
    const draw = (wanted: readonly string[]) => {
      for (const id of shown)
        engineMap.setLayoutProperty(id, 'visibility', wanted.includes(id) ? 'visible' : 'none');
      engineMap.redraw();
      return engineMap.getCanvas().toDataURL();
    };
    // Lightning follows the time of a new picture right after it.
    engineMap.redraw();
    await Promise.resolve();
    const present = layers.filter((layer) => shown.includes(`webgl-${layer}`));
    const alone = Object.fromEntries(present.map((layer) => [layer, draw([`webgl-${layer}`])]));
    const drawn: Record<string, string> = { ...alone, nothing: draw([]) };
    draw(shown);
    // The player tells of a new picture right after it.
    await Promise.resolve();

    const asked = radarWishes.map(({ from: _, ...wish }, index) => ({
      ...wish,
      overMs: Math.max(0, now - (radarWishes[index + 1]?.from ?? now)),
    }));
    const { lat, lng } = K.map.map.getCenter();
    return {
      drawn,
      asked: asked.reverse(),
      pictureTs: K.store.get('lastRenderedTimestamp'),
      screenTs,
      strayMs,
      outdatedMs,
      placedMs,
      label: document.querySelector('#plugin-radar-plus [role="slider"]')?.ariaValueText ?? '',
      tellsOfGaps: document.querySelector('#plugin-radar-plus .status') !== null,
      view: [lat, lng, K.map.map.getZoom()] as RadarSight['view'],
      clock: Date.now(),
    };
  }, layers);
  const pictures = await Promise.all(
    Object.entries(drawn).map(async ([name, url]) => [name, await Picture.decode(url)] as const),
  );
  return { ...told, drawn: Object.fromEntries(pictures) as unknown as RadarSight['drawn'] };
}

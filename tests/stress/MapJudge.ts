import { writeFile } from 'node:fs/promises';
import type { Page } from 'playwright';
import type * as core from '../../core/index';
import { type MapKind, openWeatherMap } from './openWeatherMap';
import { type MapSight, readMap, type Wish } from './readMap';
import type { FixedDay } from './serveOnFixedDay';

declare const K: typeof core;

/** All but the tile of the whole world, which stands in for finer ones. */
const fineTiles = /\/weather-images\/.*\/wm_grid_\d+\/(?!0\/0\/0\/)/;
/** For three seconds the app may show what was asked for before; then it still has to draw. */
const standInMs = 4000;
/** Until a change is announced. */
const burstMs = 400;

/** The same colours, blended a second time, differ by less. */
const leastColorDistance = 14;
/** Of the points: names and lines over the weather may not be there yet. */
const overdrawnShare = 0.02;

type Color = MapSight['colors'][number];
const isLike = (a: Color, b: Color) =>
  a.every((channel, index) => Math.abs(channel - b[index]!) <= leastColorDistance);

/** Of one picture that fades into another. */
const fadedShares = [0, 0.2, 0.4, 0.6, 0.8];

/** How many points belong to neither picture, nor to the one as it fades into the other. */
function countOthers({ colors }: MapSight, one: MapSight, other = one): number {
  const counts = fadedShares.map(
    (share) =>
      colors.filter((color, index) => {
        const [from, to] = [one.colors[index]!, other.colors[index]!];
        const faded = from.map((channel, at) => channel + share * (to[at]! - channel)) as Color;
        return ![from, to, faded].some((expected) => isLike(color, expected));
      }).length,
  );
  return Math.min(...counts);
}

/** Knows from two other pages what a map may look like: one has all of the weather, one next to nothing of it. */
export class MapJudge {
  private constructor(
    private readonly kind: MapKind,
    private readonly healthy: Page,
    private readonly poor: Page,
    readonly close: () => Promise<unknown>,
  ) {}

  static async open(day: FixedDay, kind: MapKind): Promise<MapJudge> {
    const [healthy, poor] = await Promise.all([
      openWeatherMap(day, kind),
      openWeatherMap(day, kind, (page) => page.route(fineTiles, (route) => route.abort())),
    ]);
    return new MapJudge(kind, healthy.page, poor.page, () => Promise.all([healthy.close(), poor.close()]));
  }

  /** What neither belongs to anything that was asked for in the last seconds nor tells that it is missing. */
  async findUntruths(sight: MapSight): Promise<string[]> {
    const { colors, value } = sight;
    const few = overdrawnShare * colors.length;
    let wrongPoints = colors.length;
    const references: MapSight[] = [];
    const compare = (picture: MapSight) => {
      references.push(picture);
      const counts = references.map((other) => countOthers(sight, picture, other));
      wrongPoints = Math.min(wrongPoints, ...counts);
    };
    const values: unknown[] = [];
    let isValueTrue = !value || value === '…' || sight.restMs < standInMs;
    let wrongTowns = Object.entries(sight.temperatures);
    for (const wish of sight.wishes.filter(({ overMs }) => overMs < standInMs)) {
      const healthy = await this.show(this.healthy, wish, sight);
      if (!healthy) continue;
      values.push(healthy.value);
      isValueTrue ||= value === healthy.value;
      wrongTowns = wrongTowns.filter(
        ([name, text]) => ![undefined, text].includes(healthy.temperatures[name]),
      );
      if (wrongPoints > few) {
        compare(healthy);
        const poor = wrongPoints > few && (await this.show(this.poor, wish, sight));
        if (poor) compare(poor);
      }
      if (wrongPoints <= few && isValueTrue && !wrongTowns.length) return [];
    }
    const untruths: string[] = [];
    if (wrongPoints > few) {
      const path = await this.keepPictures([sight, ...references]);
      untruths.push(`${wrongPoints} of ${colors.length} points ${await this.findOrigin(sight)}: ${path}`);
    }
    if (!isValueTrue) untruths.push(`the picker has ${value}, not ${values.join(' or ')}`);
    if (wrongTowns.length) untruths.push(`towns have ${wrongTowns.slice(0, 5).join(' ')}`);
    return untruths;
  }

  /** Tells what the map shows in place of what was asked for. */
  private async findOrigin(sight: MapSight): Promise<string> {
    const former = sight.wishes.filter(({ overMs }) => overMs >= standInMs).slice(0, 8);
    let [least, origin] = [Infinity, 'are of nothing that was asked for'];
    for (const { overMs, ...wish } of former) {
      const healthy = await this.show(this.healthy, wish, sight);
      const count = healthy ? countOthers(sight, healthy) : Infinity;
      if (count >= least) continue;
      least = count;
      origin = `are as ${count} of ${JSON.stringify(wish)}, over for ${Math.round(overMs)} ms`;
    }
    return `${origin}, now ${JSON.stringify(sight.wishes[0])}`;
  }

  /** Undefined for what nobody can choose, such as a moment between two models. */
  private async show(page: Page, wish: Wish, { view }: MapSight): Promise<MapSight | undefined> {
    const isPoor = page === this.poor;
    const isShown = await page.evaluate(
      async ([wish, [lat, lon, zoom], restMs]) => {
        const [overlay, product, level] = [wish.overlay, wish.product, wish.level] as [
          'wind',
          'gfs',
          'surface',
        ];
        if (!K.products[product].overlays.includes(overlay)) return false;
        if (K.store.get('mapLibrary') !== 'globe') K.map.map.setView([lat, lon], zoom, { animate: false });
        await K.store.set('overlay', overlay);
        await K.store.set('product', product);
        K.store.set('level', level);
        K.store.set('timestamp', wish.timestamp);
        await new Promise((done) => setTimeout(done, restMs));
        return (['overlay', 'product', 'level', 'timestamp'] as const).every(
          (key) => K.store.get(key) === wish[key],
        );
      },
      [wish, view, isPoor ? standInMs : burstMs] as const,
    );
    if (!isShown) return undefined;
    for (let before = ''; ;) {
      const sight = await readMap(page);
      const isLoading = !isPoor && (await page.evaluate(() => K.store.get('tileLayerLoaderPresent')));
      const now = isLoading ? '' : sight.picture + sight.value;
      if (now && now === before) return sight;
      before = now;
    }
  }

  private async keepPictures(sights: MapSight[]): Promise<string> {
    const path = `.cache/test-results/map-${this.kind}-${Date.now()}`;
    for (const [index, name] of ['shown', 'healthy', 'poor'].entries()) {
      const data = sights[index]?.picture.split(',')[1];
      if (data) await writeFile(`${path}-${name}.png`, data, 'base64');
    }
    return `${path}-*.png`;
  }
}

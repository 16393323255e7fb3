import { mkdir, writeFile } from 'node:fs/promises';
import type { Page } from 'playwright';
import type * as core from '../../core/index';
import { type MapKind, openWeatherMap } from './openWeatherMap';
import { type Color, type MapSight, readMap, type Wish } from './readMap';
import type { FixedDay } from './serveOnFixedDay';

declare const K: typeof core;

/** All but the weather's tile of the whole world, which stands in for finer ones. */
const fineTiles = /\/weather-images\/.*\/wm_grid_\d+\/(?!0\/0\/0\/)|\/capalerts\/tiles\//;
/** For three seconds the app may show what was asked for before; then it still has to draw. */
const standInMs = 4000;
/** Until a change is announced. */
const burstMs = 400;

/** The same colours, blended a second time, differ by less. */
const leastColorDistance = 14;
/** Of the points: names and lines over the weather may not be there yet. */
const overdrawnShare = 0.02;
/** Their values stand where names leave room. */
const otherLinesShare = 0.15;

/** Hides the weather until it is known where there is land. */
const veil: Color = [128, 128, 128];
export const isLike = (a: Color, b: Color) =>
  a.every((channel, index) => Math.abs(channel - b[index]!) <= leastColorDistance);

/** Of one picture that fades into another. */
const fadedShares = [0, 0.2, 0.4, 0.6, 0.8];

/** Whether a coarser tile might have that colour where the picture has another one. */
export const isNear = (color: Color, [least, greatest]: MapSight['nearby'][number]) =>
  color.every(
    (channel, index) =>
      channel >= least[index]! - leastColorDistance && channel <= greatest[index]! + leastColorDistance,
  );

/**
 * How many points belong to neither picture, nor to the one as it fades into the other. A picture that has moved also
 * has coarser tiles.
 */
function countOthers({ colors }: MapSight, hasMoved: boolean, one: MapSight, other = one): number {
  const counts = fadedShares.map(
    (share) =>
      colors.filter((color, index) => {
        const [from, to] = [one.colors[index], other.colors[index]];
        if (!color || !from || !to) return false;
        const faded = from.map((channel, at) => channel + share * (to[at]! - channel)) as Color;
        if ([from, to, faded, veil].some((expected) => isLike(color, expected))) return false;
        return !(hasMoved && [one, other].some(({ nearby }) => isNear(color, nearby[index]!)));
      }).length,
  );
  return Math.min(...counts);
}

/** How many points of isolines lie on none of the other picture. */
function countOtherLines({ lines: { points, columns } }: MapSight, other: MapSight): number {
  const expected = new Set(other.lines.points);
  const reach = [-2, -1, 0, 1, 2];
  const isOnLine = (point: number) =>
    reach.some((down) => reach.some((right) => expected.has(point + down * columns + right)));
  return points.filter((point) => !isOnLine(point)).length;
}

/** All that a map tells besides its colours, each with whether it is so on a healthy one. */
function listClaims(
  sight: MapSight,
  wishes: MapSight['wishes'],
): Map<string, (healthy: MapSight) => boolean> {
  const { value, flow, lines, restMs, temperatures } = sight;
  const claims = new Map<string, (healthy: MapSight) => boolean>();
  if (value && value !== '…' && restMs >= standInMs)
    claims.set(`the picker has ${value}`, (healthy) => value === healthy.value);
  if (flow) claims.set(`particles follow ${flow}`, (healthy) => flow === healthy.flow);
  if (lines.points.length && restMs >= burstMs) {
    claims.set(
      'isolines are of another time',
      (healthy) => countOtherLines(sight, healthy) <= otherLinesShare * lines.points.length,
    );
  }
  // Temperatures of the model before stand in with the newest hour, which nobody has asked for together.
  if (wishes.every(({ product }) => product === wishes[0]!.product)) {
    for (const [town, text] of Object.entries(temperatures))
      claims.set(`${town} has ${text}`, (healthy) => [undefined, text].includes(healthy.temperatures[town]));
  }
  return claims;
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
    const wishes = sight.wishes.filter(({ overMs }) => overMs < standInMs);
    const hasMoved = wishes.some(({ ageMs }) => ageMs > sight.restMs);
    const claims = listClaims(sight, wishes);
    const few = overdrawnShare * sight.colors.length;
    let wrongPoints = sight.colors.length;
    const references: MapSight[] = [];
    const compare = (picture: MapSight) => {
      references.push(picture);
      const counts = references.map((other) => countOthers(sight, hasMoved, picture, other));
      wrongPoints = Math.min(wrongPoints, ...counts);
    };
    for (const wish of wishes) {
      const healthy = await this.show(this.healthy, wish, sight);
      if (!healthy) continue;
      for (const [claim, isTrue] of claims) if (isTrue(healthy)) claims.delete(claim);
      if (wrongPoints > few) {
        compare(healthy);
        // A map without areas tells that there are no warnings, unless it says that they are missing.
        const mayLack = wish.overlay !== 'capAlerts' || sight.tellsOfGaps;
        const poor = mayLack && wrongPoints > few && (await this.show(this.poor, wish, sight));
        if (poor) compare(poor);
      }
      if (wrongPoints <= few && !claims.size) return [];
    }
    const untruths = claims.size ? [[...claims.keys()].slice(0, 5).join(', ')] : [];
    if (wrongPoints > few) {
      const path = await this.keepPictures([sight, ...references]);
      const count = `${wrongPoints} of ${sight.colors.length}`;
      untruths.push(`${count} points ${await this.findOrigin(sight)}: ${path}`);
    }
    return untruths;
  }

  /** Tells what the map shows in place of what was asked for. */
  private async findOrigin(sight: MapSight): Promise<string> {
    const former = sight.wishes.filter(({ overMs }) => overMs >= standInMs).slice(0, 8);
    let [least, origin] = [Infinity, 'are of nothing that was asked for'];
    for (const { overMs, ...wish } of former) {
      const healthy = await this.show(this.healthy, wish, sight);
      const count = healthy ? countOthers(sight, false, healthy) : Infinity;
      if (count >= least) continue;
      least = count;
      origin = `are as ${count} of ${JSON.stringify(wish)}, over for ${Math.round(overMs)} ms`;
    }
    return `${origin}, now ${JSON.stringify(sight.wishes[0])}`;
  }

  /** Undefined for what nobody can choose, such as a moment between two models. */
  private async show(page: Page, wish: Wish, { view }: MapSight): Promise<MapSight | undefined> {
    const isPoor = page === this.poor;
    const choose = () =>
      page.evaluate(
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
    // An overlay may bring a level of its own a moment after it.
    const isShown = (await choose()) || (await choose());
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
    const folder = '.cache/test-results';
    await mkdir(folder, { recursive: true });
    const path = `${folder}/map-${this.kind}-${Date.now()}`;
    for (const [index, name] of ['shown', 'healthy', 'poor'].entries()) {
      const data = sights[index]?.picture.split(',')[1];
      if (data) await writeFile(`${path}-${name}.png`, data, 'base64');
    }
    return `${path}-*.png`;
  }
}

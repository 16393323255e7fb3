import { mkdir, writeFile } from 'node:fs/promises';
import type { Page } from 'playwright';
import type * as core from '../../core/index';
import { turnGlobeTo } from '../support/globe';
import { type MapKind, openWeatherMap } from './openWeatherMap';
import { type Color, type MapSight, readMap, type Wish } from './readMap';
import type { FixedDay } from './serveOnFixedDay';
import { watchRequests } from './watchRequests';

declare const K: typeof core;
declare global {
  /** A switch of the globe; with false a zoomed one is drawn without finer tiles, too. */
  var forceUseGlobeZoomRenderer: boolean | undefined;
}

/** All but the weather's tile of the whole world, which stands in for finer ones. */
const fineTiles = /\/weather-images\/.*\/wm_grid_\d+\/(?!0\/0\/0\/)|\/capalerts\/tiles\//;
const shownFiles = /\/weather-images\/|\/data-node\/|\/capalerts\//;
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

/** What one wish may look like: with all of its weather, and with next to nothing of it. A map may have parts of each. */
type Looks = MapSight[];

const fade = (from: Color, to: Color, share: number) =>
  from.map((channel, at) => channel + share * (to[at]! - channel)) as Color;

/**
 * The points that belong to neither wish, nor to the one as it fades into the other. A picture that has moved may also
 * have coarser tiles.
 */
function findOthers({ colors }: MapSight, mayBeCoarser: boolean, one: Looks, other = one): number[] {
  const isOther = (index: number, share: number) => {
    const color = colors[index];
    const [from, to] = [one, other].map((looks) => looks.map((look) => look.colors[index]));
    if (!color || [...from!, ...to!].includes(null)) return false;
    const expected = [veil, ...from!, ...to!, ...from!.flatMap((a) => to!.map((b) => fade(a!, b!, share)))];
    if (expected.some((known) => isLike(color, known!))) return false;
    return !(mayBeCoarser && [...one, ...other].some(({ nearby }) => isNear(color, nearby[index]!)));
  };
  const points = [...colors.keys()];
  return fadedShares
    .map((share) => points.filter((index) => isOther(index, share)))
    .reduce((least, others) => (others.length < least.length ? others : least));
}

/** How many points of isolines lie on none of two other pictures: on the globe the lines of one time fade into the next. */
function countOtherLines({ lines: { points, columns } }: MapSight, one: MapSight, other: MapSight): number {
  const expected = new Set([...one.lines.allPoints, ...other.lines.allPoints]);
  const reach = [-2, -1, 0, 1, 2];
  const isOnLine = (point: number) =>
    reach.some((down) => reach.some((right) => expected.has(point + down * columns + right)));
  return points.filter((point) => !isOnLine(point)).length;
}

/** Whether something is so on a healthy map, or on its way there from another one. */
type IsTrue = (healthy: MapSight, other: MapSight) => boolean;

/** All that a map tells besides its colours. */
function listClaims(sight: MapSight, wishes: MapSight['wishes']): Map<string, IsTrue> {
  const { value, flows, lines, restMs, temperatures } = sight;
  const claims = new Map<string, IsTrue>();
  if (value && value !== '…' && restMs >= standInMs)
    claims.set(`the picker has ${value}`, (healthy) => value === healthy.value);
  for (const flow of flows) claims.set(`particles follow ${flow}`, (healthy) => healthy.flows.includes(flow));
  if (lines.points.length && restMs >= burstMs) {
    claims.set(
      'isolines are of another time',
      (healthy, other) => countOtherLines(sight, healthy, other) <= otherLinesShare * lines.points.length,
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
    /** Whether a page still waits for what it does get. */
    private readonly isBusy: (page: Page) => boolean,
    readonly close: () => Promise<unknown>,
  ) {}

  static async open(day: FixedDay, kind: MapKind): Promise<MapJudge> {
    const watches = new Map<Page, () => boolean>();
    const watch = (page: Page) => void watches.set(page, watchRequests(page, shownFiles));
    const [healthy, poor] = await Promise.all([
      openWeatherMap(day, kind, async (page) => watch(page)),
      openWeatherMap(day, kind, (page) => {
        watch(page);
        return page.route(fineTiles, (route) => route.abort());
      }),
    ]);
    const isBusy = (page: Page) => watches.get(page)!();
    const close = () => Promise.all([healthy.close(), poor.close()]);
    return new MapJudge(kind, healthy.page, poor.page, isBusy, close);
  }

  /** What neither belongs to anything that was asked for in the last seconds nor tells that it is missing. */
  async findUntruths(sight: MapSight): Promise<string[]> {
    const wishes = sight.wishes.filter(({ overMs }) => overMs < standInMs);
    let mayBeCoarser = wishes.some(({ ageMs }) => ageMs > sight.restMs);
    const isZoomedGlobe = this.kind === 'globe' && sight.view[2] > 1;
    const claims = listClaims(sight, wishes);
    const few = overdrawnShare * sight.colors.length;
    let others = [...sight.colors.keys()];
    const looksOfWishes: Looks[] = [];
    const compare = () => {
      const newest = looksOfWishes.at(-1)!;
      for (const looks of looksOfWishes) {
        const found = findOthers(sight, mayBeCoarser, newest, looks);
        if (found.length < others.length) others = found;
      }
    };
    const healthySights: MapSight[] = [];
    const check = (healthy: MapSight, looks: Looks) => {
      healthySights.push(healthy);
      for (const [claim, isTrue] of claims)
        if (healthySights.some((other) => isTrue(healthy, other))) claims.delete(claim);
      looks.push(healthy);
      if (others.length > few) compare();
    };
    for (const wish of wishes) {
      const healthy = await this.show(this.healthy, wish, sight);
      if (!healthy) continue;
      const looks: Looks = [];
      looksOfWishes.push(looks);
      check(healthy, looks);
      // The whole Earth's weather shows on a zoomed globe where finer tiles are missing.
      if (isZoomedGlobe && (others.length > few || claims.size)) {
        const coarse = await this.show(this.healthy, wish, sight, true);
        // There its cells may have hard edges.
        mayBeCoarser = true;
        if (coarse) check(coarse, looks);
      }
      if (others.length > few) {
        // A map without areas tells that there are no warnings, unless it says that they are missing.
        const mayLack = wish.overlay !== 'capAlerts' || sight.tellsOfGaps;
        const poor = mayLack && others.length > few && (await this.show(this.poor, wish, sight));
        if (poor) {
          looks.push(poor);
          compare();
        }
      }
      if (others.length <= few && !claims.size) return [];
    }
    const untruths = claims.size ? [[...claims.keys()].slice(0, 5).join(', ')] : [];
    if (others.length > few) {
      const count = `${others.length} of ${sight.colors.length}`;
      untruths.push(`${count} points ${await this.findOrigin(sight, others)}`);
    }
    const path = await this.keepPictures([sight, ...healthySights]);
    const asked = wishes.map(({ timestamp, overMs }) => `${timestamp} until ${Math.round(overMs)} ms ago`);
    const known = `compared with ${healthySights.length} pictures of ${asked.join(', ')}`;
    return untruths.map((untruth) => `${untruth}, now ${JSON.stringify(sight.wishes[0])}, ${known}: ${path}`);
  }

  /** Tells what the map shows at these points in place of what was asked for. */
  private async findOrigin(sight: MapSight, points: number[]): Promise<string> {
    const former = sight.wishes.filter(({ overMs }) => overMs >= standInMs).slice(0, 8);
    let [least, origin] = [points.length / 2, 'are of nothing that was asked for'];
    for (const { overMs, ...wish } of former) {
      const healthy = await this.show(this.healthy, wish, sight);
      if (!healthy) continue;
      const others = new Set(findOthers(sight, false, [healthy]));
      const count = points.filter((index) => others.has(index)).length;
      if (count >= least) continue;
      least = count;
      origin = `are, but for ${count}, as of ${JSON.stringify(wish)}, over for ${Math.round(overMs)} ms`;
    }
    return origin;
  }

  /** Undefined for what nobody can choose, such as a moment between two models. */
  private async show(
    page: Page,
    wish: Wish,
    { view }: MapSight,
    isCoarse = false,
  ): Promise<MapSight | undefined> {
    const isPoor = page === this.poor;
    if (this.kind === 'globe') {
      const [lat, lon, scale] = view;
      await turnGlobeTo(page, { lat, lon }, scale);
      await page.evaluate(
        (zooms) => void (globalThis.forceUseGlobeZoomRenderer = zooms),
        isCoarse ? false : undefined,
      );
    }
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
          K.store.set('levelsRange', wish.levelsRange);
          K.store.set('timestamp', wish.timestamp);
          await new Promise((done) => setTimeout(done, restMs));
          const isAsWished = (key: keyof typeof wish) => K.store.get(key) === wish[key];
          // Warnings are those of the present, whenever they are chosen.
          const hasTimes = wish.overlay !== 'capAlerts';
          return (
            (['overlay', 'product', 'level', 'levelsRange'] as const).every(isAsWished) &&
            (!hasTimes || isAsWished('timestamp'))
          );
        },
        [wish, view, isPoor ? standInMs : burstMs] as const,
      );
    // An overlay may bring levels of its own a moment after it.
    const isShown = (await choose()) || (await choose());
    if (!isShown) return undefined;
    for (let before = ''; ;) {
      const sight = await readMap(page);
      const isLoading =
        this.isBusy(page) ||
        (!isPoor &&
          (await page.evaluate(
            () =>
              isBeingDrawn ||
              K.store.get('tileLayerLoaderPresent') ||
              (K.store.get('mapLibrary') === 'globe' && !drawnGlobe.isSettled()),
          )));
      const { picture, value, flows, temperatures } = sight;
      const now = isLoading ? '' : JSON.stringify([picture, value, flows, temperatures]);
      if (now && now === before) return sight;
      before = now;
    }
  }

  private async keepPictures(sights: MapSight[]): Promise<string> {
    const folder = '.cache/test-results';
    await mkdir(folder, { recursive: true });
    const path = `${folder}/map-${this.kind}-${Date.now()}`;
    for (const [index, { picture }] of sights.slice(0, 4).entries())
      await writeFile(`${path}-${index ? `healthy${index}` : 'shown'}.png`, picture.split(',')[1]!, 'base64');
    return `${path}-*.png`;
  }
}

import { mkdir, writeFile } from 'node:fs/promises';
import type { Page } from 'playwright';
import type * as core from '../../core/index';
import { isLike, isNear } from './MapJudge';
import { openRadar, type RadarKind, type RadarSight, type RadarWish, readRadar } from './openRadar';
import type { Patch, Picture } from './Picture';
import { readsAs } from './readsAs';
import type { FixedDay } from './serveOnFixedDay';
import { watchRequests } from './watchRequests';

declare const K: typeof core;

const minuteMs = 60_000;
const hourMs = 60 * minuteMs;
/** For three seconds the app may show what was asked for before; then it still has to draw. */
const standInMs = 4000;
/** Of the looks of other pages. */
const mostKnown = 60;
/** Older frames are not the newest. */
const newestMs = 20 * minuteMs;

/** Of the points: along the edges of tiles. */
const fewShare = 0.03;
const fewBoltsShare = 0.15;
const fewBoltPixels = 30;

/** The picture of another time has stripes; so strongly do their two colours show. */
const stripes = { radar: [1, 0.5], satellite: [1, 0.75, 0.25] };

/** What each of the judge's pages never gets. */
const lacks = {
  nothing: undefined,
  types: /ptype\.png/,
  pictures: /\/sandbox\/(radar|satellite)\/.*\/composite\/.*\.(webp|png|jpg)/,
};
type Lack = keyof typeof lacks;

/** A page of the judge. */
interface Witness {
  page: Page;
  close: () => Promise<void>;
  /** Something that it will get is on its way. */
  isBusy: () => boolean;
}
const shownFiles = /\/sandbox\/(radar|satellite)\/|\/blitz\//;

/** Where no other time may fit better. Played frames and those of the archive may be an hour apart, and one missing. */
const otherMinutes = { near: [-60, 60, -15, 15], far: [-120, 120] };

const toText = (ts: number) => new Date(ts).toISOString().slice(0, 16);

/** How many of some pixels have none of the others near them. */
function countApart(pixels: number[], others: number[], width: number): number {
  const known = new Set(others);
  const reach = [-2, -1, 0, 1, 2];
  const isApart = (at: number) =>
    !reach.some((down) => reach.some((right) => known.has(at + down * width + right)));
  return pixels.filter(isApart).length;
}

/** A picture of the archive may still stand in after another day has been chosen, or the present. */
function findWishOfPicture({ asked, pictureTs, clock }: RadarSight): RadarWish {
  const now = asked[0]!;
  if (pictureTs === null) return now;
  const isOfDay = ({ dayTs }: RadarWish) =>
    dayTs === null
      ? pictureTs >= clock - 26 * hourMs
      : pictureTs >= dayTs && pictureTs <= dayTs + 25 * hourMs;
  return { ...now, ts: pictureTs, dayTs: (asked.find(isOfDay) ?? now).dayTs };
}

/** With the radar over the satellite, each has a frame of its own, which may still be that of a moment ago. */
function listWishesOfLayer({ drawn, asked }: RadarSight, wish: RadarWish): RadarWish[] {
  if (!drawn.radar || !drawn.satellite) return [wish];
  const recent = asked.filter(({ overMs, isPlaying }) => !overMs || (overMs < standInMs && !isPlaying));
  return [wish, ...recent.map(({ ts, dayTs }) => ({ ...wish, ts, dayTs }))];
}

/** Knows from other pages how the player looks at a time: one has all of its data, the others lack some for good. */
export class RadarJudge {
  private readonly pages = new Map<Lack, Promise<Witness>>();
  private readonly known = new Map<string, Promise<RadarSight>>();

  constructor(
    private readonly day: FixedDay,
    private readonly kind: RadarKind,
  ) {}

  async close(): Promise<void> {
    await Promise.all([...this.pages.values()].map(async (opened) => (await opened).close()));
  }

  /** What neither belongs to the player's time nor tells that it is missing. */
  async findUntruths(sight: RadarSight): Promise<string[]> {
    const { asked, clock, label, screenTs, outdatedMs } = sight;
    const now = asked[0]!;
    const untruths: string[] = [];
    if (outdatedMs >= standInMs)
      untruths.push(`${toText(screenTs!)} has stood there for ${Math.round(outdatedMs)} ms`);
    if (label && !readsAs(label, now.ts, clock)) untruths.push(`the player says "${label}"`);
    const wish = findWishOfPicture(sight);
    for (const layer of ['radar', 'satellite'] as const) {
      let others: number[] = [];
      for (const one of sight.drawn[layer] ? listWishesOfLayer(sight, wish) : []) {
        others = await this.countOthers(layer, sight, one);
        if (!others.length) break;
      }
      if (others.length) untruths.push(await this.report(layer, sight, wish, others));
    }
    // Bolts stay for longer while a film plays.
    const others = now.isPlaying ? [] : await this.countOtherBolts(sight, wish);
    if (others.length) untruths.push(await this.report('lightning', sight, wish, others));
    return untruths.map((what) => `${what}, asked for ${toText(now.ts)} ${JSON.stringify(now)}`);
  }

  /** How many points differ from each thing that may stand there, unless there is one from which few do. */
  private async countOthers(
    layer: 'radar' | 'satellite',
    sight: RadarSight,
    wish: RadarWish,
  ): Promise<number[]> {
    const { patches } = sight.drawn[layer]!;
    const ground = sight.drawn.nothing.patches;
    const read = async (lack: Lack, ts = wish.ts) =>
      (await this.show(lack, { ...wish, ts }, sight)).drawn[layer]!.patches;
    const counts: number[] = [];
    const isExplainedBy = (isFine: (patch: Patch, index: number) => boolean) => {
      const others = patches.filter((patch, index) => !isFine(patch, index)).length;
      counts.push(others);
      return others <= fewShare * patches.length;
    };

    const whole = await read('nothing');
    if (isExplainedBy(({ color }, index) => isLike(color, whole[index]!.color))) return [];

    const gaps = await read('pictures');
    // For a moment a map without a picture passes for one that is about to get it.
    const mayBeBlank = sight.placedMs < standInMs || (sight.strayMs > 0 && sight.strayMs < standInMs);
    const isGap = ({ color, darkest }: Patch, index: number) =>
      (isLike(color, gaps[index]!.color) && isNear(darkest, [[0, 0, 0], gaps[index]!.darkest])) ||
      (mayBeBlank && isLike(color, ground[index]!.color));
    if (isExplainedBy((patch, index) => isGap(patch, index) || isLike(patch.color, whole[index]!.color)))
      return [];
    const fromWhole = counts.at(-1)!;

    const untyped = layer === 'radar' ? await read('types') : whole;
    const isFine = ({ color }: Patch, index: number) =>
      stripes[layer].some((strength) => {
        const fade = (value: number, at: number) => {
          const below = ground[index]!.color[at]!;
          return below + strength * (value - below);
        };
        // The type may be known of one of the two frames.
        const colors = [whole, untyped].map((all) => all[index]!.color.map(fade));
        const range = [Math.min, Math.max].map((choose) =>
          colors[0]!.map((value, at) => choose(value, colors[1]![at]!)),
        );
        return isNear(color, range as Patch['range']);
      });
    if (isExplainedBy((patch, index) => isGap(patch, index) || isFine(patch, index))) return [];

    // Tiles of another zoom, or one of the two frames that a picture is made of, may be all that there is.
    const isAlmost = ({ color }: Patch, index: number) =>
      [whole, untyped].some((all) => isNear(color, all[index]!.range));
    if (!isExplainedBy((patch, index) => isGap(patch, index) || isAlmost(patch, index))) return counts;
    // But no other time may fit better.
    const isFar = sight.asked[0]!.isPlaying || wish.dayTs !== null;
    for (const minutes of otherMinutes[isFar ? 'far' : 'near']) {
      const other = await read('nothing', wish.ts + minutes * minuteMs);
      isExplainedBy((patch, index) => isGap(patch, index) || isLike(patch.color, other[index]!.color));
      if (counts.at(-1)! < fromWhole / 2) return counts;
    }
    return [];
  }

  private async countOtherBolts(sight: RadarSight, wish: RadarWish): Promise<number[]> {
    const whole = await this.show('nothing', wish, sight);
    const [bolts = [], expected = []] = [sight, whole].map(({ drawn }) =>
      drawn.lightning?.findOthers(drawn.nothing),
    );
    const { width } = sight.drawn.nothing;
    const isMany = (count: number, { length }: number[]) =>
      count > fewBoltPixels && count > fewBoltsShare * length;
    const [strange, missing] = [countApart(bolts, expected, width), countApart(expected, bolts, width)];
    const isWrong = isMany(strange, bolts) || (isMany(missing, expected) && !sight.tellsOfGaps);
    return isWrong ? [strange, missing] : [];
  }

  /** The same is looked at once. */
  private show(lack: Lack, wish: RadarWish, { view, clock }: RadarSight): Promise<RadarSight> {
    const { isPlaying: _, ...shown } = { ...wish, ts: lack === 'pictures' ? 0 : wish.ts };
    const key = JSON.stringify([lack, shown, view, clock]);
    if (this.known.size >= mostKnown) this.known.clear();
    if (!this.known.has(key)) this.known.set(key, this.look(lack, wish, view));
    return this.known.get(key)!;
  }

  private async open(lack: Lack): Promise<Witness> {
    const lost = lacks[lack];
    let isBusy = () => false;
    const opened = await openRadar(this.day, this.kind, async (page) => {
      isBusy = watchRequests(page, shownFiles);
      if (lost) await page.route(lost, (route) => route.abort());
    });
    return { ...opened, isBusy };
  }

  private async look(lack: Lack, wish: RadarWish, view: RadarSight['view']): Promise<RadarSight> {
    if (!this.pages.has(lack)) this.pages.set(lack, this.open(lack));
    const { page, isBusy } = await this.pages.get(lack)!;
    await page.evaluate(
      async ([wish, [lat, lon, zoom]]) => {
        const { store } = K;
        K.map.map.setView([lat, lon], zoom, { animate: false });
        await store.set('overlay', wish.overlay as 'radar');
        store.set('satelliteRadarEnabled', wish.isUnderRadar);
        store.set('satelliteMode', wish.satelliteMode);
        store.set('blitzOn', wish.hasLightning);
        store.set('archiveOn', wish.dayTs !== null);
        if (wish.dayTs !== null) store.set('archiveTimestamp', wish.dayTs);
        // Whoever comes back gets the newest frames.
        store.set('visibility', false);
        store.set('visibility', true);
      },
      [wish, view] as const,
    );
    await page.waitForFunction(
      ([{ overlay, isUnderRadar, dayTs }, newestMs]) => {
        const isRadar = overlay === 'radar' || isUnderRadar;
        const frames = K.store.get(isRadar ? 'radarCalendar' : 'satelliteCalendar') as {
          isArchive: boolean;
          start: number;
          refTimeTs: number;
        } | null;
        return dayTs === null
          ? frames && !frames.isArchive && frames.refTimeTs > Date.now() - newestMs
          : frames?.isArchive && frames.start === dayTs;
      },
      [wish, newestMs] as const,
    );
    await page.evaluate((ts) => K.store.set('radsatTimestamp', ts), wish.ts);
    if (lack !== 'nothing') await page.waitForTimeout(standInMs);
    for (let before = ''; ;) {
      const sight = await readRadar(page);
      const isAwaited = lack === 'nothing' && (sight.tellsOfGaps || sight.pictureTs === null);
      const isLoading = isAwaited || isBusy();
      const now = isLoading
        ? ''
        : Object.values(sight.drawn)
            .map(({ png }) => png.toString('latin1'))
            .join();
      if (now && now === before) return sight;
      before = now;
    }
  }

  private async report(
    layer: 'radar' | 'satellite' | 'lightning',
    sight: RadarSight,
    wish: RadarWish,
    others: number[],
  ): Promise<string> {
    const folder = '.cache/test-results';
    await mkdir(folder, { recursive: true });
    const path = `${folder}/${layer}-${this.kind}-${Date.now()}`;
    const pictures: Record<string, Picture | undefined> = {
      shown: sight.drawn[layer],
      healthy: (await this.show('nothing', wish, sight)).drawn[layer],
    };
    for (const [name, picture] of Object.entries(pictures))
      if (picture) await writeFile(`${path}-${name}.png`, picture.png);
    return `${layer} is not that of ${toText(wish.ts)} (${others.join(', ')} points differ): ${path}-*.png`;
  }
}

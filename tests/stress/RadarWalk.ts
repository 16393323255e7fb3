/*
 * Drives a weather page by seeded dice and records what its radar or satellite player shows after
 * every second change. A caller opens a walk, may ask triesAll whether given dice lead to a run
 * that covers enough, then calls walk, which returns the sights. The two methods must draw from
 * the dice in the same order, since triesAll foretells the run without touching the page. Each
 * sight carries the trail of changes up to it, so that a finding can be traced to its steps.
 */
import type { Page } from 'playwright';
import type * as core from '../../core/index';
import type { Dice } from './dice';
import { FaultyServers, outages } from './FaultyServers';
import { openRadar, type RadarKind, type RadarSight, readRadar } from './openRadar';
import type { FixedDay } from './serveOnFixedDay';

declare const K: typeof core;

const radarServers = /\/sandbox\/(radar|satellite)\/|\/blitz\//;
const hourMs = 3_600_000;
const dayMs = 24 * hourMs;
/** In changes. */
const looksEvery = 2;

// prettier-ignore
const keys = ['ArrowLeft', 'ArrowLeft', 'ArrowRight', 'PageUp', 'PageDown', 'PageDown', 'Home', 'End'] as const;
/**
 * Pairs of store key and value; a drawn pair may already be in force, and then sets the same value
 * again.
 */
const settings = [
  ['satelliteRadarEnabled', true],
  ['satelliteRadarEnabled', false],
  ['satelliteMode', 'VISIR'],
  ['satelliteMode', 'BLUE'],
  ['blitzOn', false],
  ['blitzOn', true],
] as const;
/**
 * Zoom 5 stands twice, which doubles its weight in an even pick.
 */
const zooms = [4, 5, 5, 6, 7];
const places = [
  [52, 4],
  [50, 0],
  [56, 9],
  // It thunders there at any hour.
  [8, 5],
] as const;

/** The user puts the device away, and takes it up again so much later. */
async function sleep(page: Page, day: FixedDay, ms: number): Promise<void> {
  await page.evaluate(() => K.store.set('visibility', false));
  // The time has to pass while the page counts as hidden; with 0 ms the page is merely hidden and
  // shown again.
  await day.skip(ms);
  await page.evaluate(() => K.store.set('visibility', true));
}

const pressPlay = (page: Page) =>
  page.evaluate(() => document.querySelector<HTMLElement>('#plugin-radar-plus button.play')?.click());

async function stopPlaying(page: Page): Promise<void> {
  // The button toggles, so pressing it without a range in the store would start a film instead of
  // ending one.
  if (await page.evaluate(() => K.store.get('radarPlusAnimationRange'))) await pressPlay(page);
}

/** Of each kind of change among all. */
const shares = {
  step: 0.35,
  time: 0.15,
  film: 0.15,
  overlay: 0.1,
  setting: 0.07,
  archive: 0.1,
  view: 0.08,
};

/** Between two changes. */
const pausesMs = [150, 600, 1200, 4200];

const troubledShares = [0.15, 0.4, 0.8];
/** What befalls a share of the requests. */
const drawTrouble = (dice: Dice) => ({ trouble: dice.pick(outages), share: dice.pick(troubledShares) });

type Place = readonly [lat: number, lon: number];

/** Without a place only the zoom changes. */
const goTo = (page: Page, place: Place | undefined, zoom: number): Promise<unknown> =>
  page.evaluate(
    ([place, zoom]) => void K.map.map.setView(place ?? K.map.map.getCenter(), zoom, { animate: false }),
    [place && ([...place] as [number, number]), zoom] as const,
  );

/** One change that a user might make to what the player shows; tells which. */
async function changePlayer(page: Page, change: keyof typeof shares, dice: Dice): Promise<string> {
  if (change === 'step') {
    const key = dice.pick(keys);
    await page.evaluate((key) => {
      const slider = document.querySelector('#plugin-radar-plus [role="slider"]');
      slider?.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }));
    }, key);
    return key;
  }
  if (change === 'time') {
    const share = dice.next();
    // Whoever takes hold of the timeline ends the film.
    await stopPlaying(page);
    await page.evaluate((share) => {
      // Radar's calendar goes first, and without either nothing moves. A share of 0.25 in a
      // calendar of two hours lands half an hour after its start.
      const frames = (K.store.get('radarCalendar') ?? K.store.get('satelliteCalendar')) as {
        start: number;
        end: number;
      } | null;
      if (frames)
        K.store.set('radsatTimestamp', Math.round(frames.start + share * (frames.end - frames.start)));
    }, share);
    return `to ${Math.round(100 * share)} %`;
  }
  if (change === 'film') {
    await pressPlay(page);
    return 'play or pause';
  }
  if (change === 'overlay') {
    return page.evaluate(() => {
      const other = K.store.get('overlay') === 'radar' ? 'satellite' : 'radar';
      // The change is not awaited, and a rejection is swallowed here because nobody else would
      // handle it.
      K.store.set('overlay', other).catch(() => {});
      return other;
    });
  }
  if (change === 'setting') {
    const setting = dice.pick(settings);
    await page.evaluate(([key, value]) => void K.store.set(key, value as never), setting);
    return setting.join(' ');
  }
  if (change === 'archive') {
    const days = dice.pick([0, 1, 1, 2, 30]);
    await page.evaluate(
      ([shiftMs, longestMs]) => {
        K.store.set('archiveOn', shiftMs > 0);
        // Counted from the archive's own time, so repeated steps add up. From the present, six
        // steps of 30 days reach 180 days back; a seventh would pass the limit of 200 and leaves
        // the time as it is.
        const dayTs = K.store.get('archiveTimestamp') - shiftMs;
        if (shiftMs && dayTs > Date.now() - longestMs) K.store.set('archiveTimestamp', dayTs);
      },
      [days * dayMs, 200 * dayMs] as const,
    );
    return days ? `archive, ${days} days earlier` : 'present';
  }
  // One entry of five is undefined, which keeps the centre and changes the zoom alone.
  const [place, zoom] = [dice.pick([undefined, ...places]), dice.pick(zooms)];
  await goTo(page, place, zoom);
  return `go to ${place?.join() ?? 'zoom'} ${zoom}`;
}

export type RadarSightOnWalk = RadarSight & { trail: string };

/** One page with radar or satellite, which is changed at random while their servers fail. */
export class RadarWalk {
  private constructor(
    private readonly day: FixedDay,
    private readonly page: Page,
    readonly servers: FaultyServers,
    readonly close: () => Promise<void>,
  ) {}

  static async open(day: FixedDay, kind: RadarKind): Promise<RadarWalk> {
    const servers = new FaultyServers();
    const { page, close } = await openRadar(day, kind, (page) => servers.attach(page));
    return new RadarWalk(day, page, servers, close);
  }

  /** Whether a walk of so many changes makes each kind of them, and looks at the satellite once its pictures had time. */
  triesAll = (changes: number, dice: Dice): boolean => {
    // These dice must be in the same state as those that walk gets, or the forecast is for another
    // run.
    const { trouble, share } = drawTrouble(dice);
    if (trouble === 'offline' || share > Math.min(...troubledShares) || !dice.bringsAll(shares, changes))
      return false;
    // Index + 1, because walk counts its changes from 1.
    const steps = Array.from({ length: changes }, (_, index) => dice.for(index + 1));
    const kinds = steps.map((step) => step.pickByShare(shares));
    const chosen = kinds.indexOf('overlay');
    // The pause can be foretold because an overlay change draws nothing between its kind and its
    // pause. If the first one is at index 3, it is change 4, and 4 % 2 = 0 means a look right
    // after the pause.
    const isLookedAt =
      (chosen + 1) % looksEvery === 0 && steps[chosen]!.pick(pausesMs) === Math.max(...pausesMs);
    return isLookedAt && !kinds.slice(0, chosen).includes('archive');
  };

  /** Looks at the map at any moment, also while a film plays. */
  async walk(changes: number, dice: Dice): Promise<RadarSightOnWalk[]> {
    const { page, servers, day } = this;
    const start = dice.for('start').pick(places);
    await goTo(page, start, 5);
    await sleep(page, day, 0);
    // The player has to be free of its status message before the servers begin to fail, so that
    // each walk starts from a loaded state.
    await page.waitForFunction(() => !document.querySelector('#plugin-radar-plus .status'));
    const { trouble, share } = drawTrouble(dice);
    const trail = [`from ${start.join()}`, `servers: ${trouble}`];
    servers.begin(trouble, share, dice.for('servers'), radarServers);
    if (dice.next() < 0.3) {
      trail.push('an hour later');
      // The hour passes with the trouble already begun, so what the page requests on waking can
      // fail too.
      await sleep(page, day, hourMs);
    }
    const sights: RadarSightOnWalk[] = [];
    for (let index = 1; index <= changes; index++) {
      const step = dice.for(index);
      trail.push(await changePlayer(page, step.pickByShare(shares), step));
      await page.waitForTimeout(step.pick(pausesMs));
      // With 7 changes the looks follow the 2nd, 4th and 6th. The trail is joined now, as later
      // steps still add to it.
      if (index % looksEvery === 0) sights.push({ ...(await readRadar(page)), trail: trail.join(' | ') });
    }
    await stopPlaying(page);
    servers.recover();
    return sights;
  }
}

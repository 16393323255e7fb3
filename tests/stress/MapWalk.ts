import type { Page } from 'playwright';
import type * as core from '../../core/index';
import { turnGlobeTo } from '../support/globe';
import type { Dice } from './dice';
import { FaultyServers, outages } from './FaultyServers';
import { type MapKind, openWeatherMap } from './openWeatherMap';
import { type MapSight, readMap } from './readMap';
import type { FixedDay } from './serveOnFixedDay';

declare const K: typeof core;

const weatherServers = /\/sandbox\/(weather-images|data-node)\//;
/** In changes. */
const looksEvery = 2;

// prettier-ignore
const overlays = ['wind', 'temp', 'rain', 'clouds', 'pressure', 'rh', 'gust', 'dewpoint', 'cape', 'snowcover', 'waves', 'sst', 'currents', 'pm2p5', 'gtco3', 'icing', 'turbulence', 'visibility', 'rainAccu'] as const;
/** Without times and models of their own. */
const warnings = 'capAlerts' as const;

const zooms = [4, 5, 5, 6, 7];
/** Of the globe: on the first it is whole, on the others it is drawn from finer tiles. */
const scales = [0.95, 2, 4, 8] as const;
const places = [
  [46.9, 7.4],
  [50, 10],
  [48, -5],
  [40, 15],
] as const;

/** Of each kind of change among all. */
const shares = { time: 0.55, overlay: 0.2, 'model or level': 0.1, film: 0.05, view: 0.1 };

async function turnGlobe(page: Page, dice: Dice): Promise<string> {
  const [[lat, lon], scale] = [dice.pick(places), dice.pick(scales)];
  await turnGlobeTo(page, { lat, lon }, scale);
  return `turn to ${lat},${lon} at ${scale}`;
}

/** One change that a user might make to what the map shows; tells which. */
async function changeMap(
  page: Page,
  kind: MapKind,
  change: keyof typeof shares,
  dice: Dice,
): Promise<string> {
  if (change === 'time') {
    const hours = dice.pick([-9, -3, 1, 1, 3, 6, 12, 24]);
    return page.evaluate((hours) => {
      // Among warnings there is nothing to choose a time with.
      if (K.products[K.store.get('product')].category !== 'forecast') return 'no other time';
      const { start, end } = K.store.get('calendar') ?? { start: 0, end: Infinity };
      const wanted = K.store.get('timestamp') + hours * 3_600_000;
      K.store.set('timestamp', Math.min(Math.max(wanted, start), end));
      return `${hours} h`;
    }, hours);
  }
  if (change === 'overlay') {
    const overlay = dice.pick([...overlays, warnings]);
    await page.evaluate((overlay) => void K.store.set('overlay', overlay).catch(() => {}), overlay);
    return overlay;
  }
  if (change === 'model or level') {
    return page.evaluate((share) => {
      const products = K.store.get('availProducts');
      const levels = K.store.get('availLevels');
      const index = Math.floor(share * (products.length + levels.length));
      const [product, level] = [products[index], levels[index - products.length]];
      if (product) K.store.set('product', product).catch(() => {});
      else K.store.set('level', level!);
      return product ?? level!;
    }, dice.next());
  }
  if (change === 'film') {
    return page.evaluate(() => {
      K.store.set('animation', !K.store.get('animation'));
      return K.store.get('animation') ? 'play' : 'pause';
    });
  }
  if (kind === 'globe') return turnGlobe(page, dice);
  const [place, zoom] = [dice.pick([undefined, ...places]), dice.pick(zooms)];
  await page.evaluate(
    ([place, zoom]) => void K.map.map.setView(place ?? K.map.map.getCenter(), zoom, { animate: false }),
    [place && ([...place] as [number, number]), zoom] as const,
  );
  return `go to ${place?.join() ?? 'zoom'} ${zoom}`;
}

export type SightOnWalk = MapSight & { trail: string };

/** One page with a weather map, which is changed at random while the weather's servers fail. */
export class MapWalk {
  private constructor(
    private readonly kind: MapKind,
    private readonly page: Page,
    readonly servers: FaultyServers,
    readonly close: () => Promise<void>,
  ) {}

  static async open(day: FixedDay, kind: MapKind): Promise<MapWalk> {
    const servers = new FaultyServers();
    const { page, close } = await openWeatherMap(day, kind, (page) => servers.attach(page));
    return new MapWalk(kind, page, servers, close);
  }

  /** Whether a walk of so many changes makes each kind of them. */
  triesAll = (changes: number, dice: Dice): boolean => dice.bringsAll(shares, changes);

  /** Looks at the map at any moment, also while a film plays. */
  async walk(changes: number, dice: Dice): Promise<SightOnWalk[]> {
    const { page, servers } = this;
    const trail = this.kind === 'globe' ? [await turnGlobe(page, dice.for('start'))] : [];
    await page.waitForFunction(() => !K.store.get('tileLayerLoaderPresent'));
    const trouble = dice.pick(outages);
    trail.push(`servers: ${trouble}`);
    servers.begin(trouble, dice.pick([0.15, 0.4, 0.8]), dice.for('servers'), weatherServers);
    const sights: SightOnWalk[] = [];
    for (let index = 1; index <= changes; index++) {
      const step = dice.for(index);
      trail.push(await changeMap(page, this.kind, step.pickByShare(shares), step));
      await page.waitForTimeout(step.pick([150, 600, 1200, 4200]));
      if (index % looksEvery === 0) sights.push({ ...(await readMap(page)), trail: trail.join(' | ') });
    }
    await page.evaluate(() => K.store.set('animation', false));
    servers.recover();
    return sights;
  }
}

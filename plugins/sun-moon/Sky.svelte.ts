import { fetch, format, utils, type LatLon } from '@kovraCore';
import * as v from 'valibot';
import { componentStoreAdapter } from '../shared/state/component-store-adapter/index';
import { formatDate, ownTime } from '../shared/time/own-time/index';
import { createOffsetReader } from '../shared/time/zone-offset/index';
import { untrack } from 'svelte';
import { fromStore } from 'svelte/store';
import { celestialEvents, findPosition, localDayStart, localNoon, moonPhase } from './astronomy';

const lookupIntervalMs = 500;
const firstPauseMs = 1000;
const longestPauseMs = 60_000;
/** So long the times wait for the place's zone. */
const patienceMs = 3000;

const zoneShape = v.object({
  TZoffset: v.pipe(v.number(), v.minValue(-14), v.maxValue(14)),
  TZabbrev: v.optional(v.fallback(v.string(), ''), ''),
  TZname: v.optional(v.fallback(v.string(), '')),
});

interface Zone extends v.InferOutput<typeof zoneShape> {
  /** Whose clocks it tells; nobody's while that of the place is unknown. */
  place?: LatLon;
  /** The moment that was asked for. */
  noon?: string;
}

const utc: Zone = { TZoffset: 0, TZabbrev: '' };

/** Sun and moon at a place and the user's own time. It lives as long as the component that creates it. */
export class Sky {
  #location = $state.raw<LatLon>({ lat: 0, lon: 0 });
  #zone = $state.raw<Zone>();

  readonly #time = fromStore(ownTime);
  readonly #hourFormat = fromStore(componentStoreAdapter('hourFormat'));
  readonly #zuluMode = fromStore(componentStoreAdapter('zuluMode'));
  readonly #awaitsZone = $derived(this.#zone !== utc && this.#zone?.place !== this.#location);

  readonly time = $derived(this.#time.current);
  readonly is12h = $derived(this.#hourFormat.current === '12h');
  /** Beside the local times. */
  readonly showsZulu = $derived(this.#zuluMode.current && this.#zone !== utc);
  /** Whether the times can be told. */
  readonly hasTimes = $derived(this.#zone !== undefined);
  readonly zoneName = $derived(this.#zone?.TZabbrev ?? '');
  /** Clocks may change on the very day. */
  readonly #readOffset = $derived(
    createOffsetReader(this.#zone ?? utc, this.#zone?.noon ? Date.parse(this.#zone.noon) : undefined),
  );
  readonly dayStart = $derived.by(() => {
    const start = localDayStart(this.time, this.#readOffset(this.time));
    return start + (this.#readOffset(this.time) - this.#readOffset(start)) * utils.tsHour;
  });
  /** The moment that is shown, by the place's clocks. */
  readonly moment = $derived(
    `${formatDate(this.time + this.#readOffset(this.time) * utils.tsHour, 'UTC')} - ${this.formatTime(this.time)}`,
  );
  readonly events = $derived(
    this.hasTimes ? celestialEvents(this.dayStart, this.location, this.#readOffset(this.dayStart)) : {},
  );
  readonly sun = $derived(findPosition('sun', this.time, this.location));
  readonly moon = $derived(findPosition('moon', this.time, this.location));
  readonly phase = $derived(moonPhase(this.time));

  /** Lookups are counted, so that no answer takes the place of a newer one. */
  #asked = 0;
  #answered = 0;
  #askedAt = -Infinity;

  constructor(location: LatLon) {
    this.#location = location;
    $effect(() => {
      const place = this.#location;
      void this.time;
      const noon = untrack(() => localNoon(this.dayStart, this.#readOffset(this.dayStart)));
      const known = untrack(() => this.#zone);
      if (known?.place === place && known.noon === noon) return;
      let isNewest = true;
      let pauseMs = firstPauseMs;
      const lookUp = async () => {
        const lookup = ++this.#asked;
        this.#askedAt = performance.now();
        const answer = await fetch.getTimezoneInfo(place, noon, { shape: zoneShape }).catch(() => undefined);
        if (answer && lookup > this.#answered) {
          this.#answered = lookup;
          this.#zone = { ...answer.data, place, noon };
        } else if (!answer && isNewest) {
          if (this.#awaitsZone) this.#zone = utc;
          timer = setTimeout(lookUp, pauseMs);
          pauseMs = Math.min(2 * pauseMs, longestPauseMs);
        }
      };
      // A finger that never rests learns of the zones that it passes, too.
      const delayMs = known ? Math.max(0, this.#askedAt + lookupIntervalMs - performance.now()) : 0;
      let timer = setTimeout(lookUp, delayMs);
      return () => {
        isNewest = false;
        clearTimeout(timer);
      };
    });
    $effect(() => {
      void this.#zone;
      if (!this.#awaitsZone) return;
      const timer = setTimeout(() => (this.#zone = utc), patienceMs);
      return () => clearTimeout(timer);
    });
  }

  get location(): LatLon {
    return this.#location;
  }

  /** Shows another place, without the times of the one before. */
  choose(place: LatLon): void {
    const { lat, lon } = this.#location;
    if (place.lat === lat && place.lon === lon) return;
    this.#location = place;
    this.#zone = undefined;
    this.#answered = this.#asked;
  }

  /** Follows a finger. Most drags stay in their zone, so its clocks go on until those of the new place are known. */
  dragTo(place: LatLon): void {
    this.#location = place;
  }

  /** As the place's clocks show it. */
  formatTime(ts: number): string {
    if (this.#zone === utc) return format.hourMinuteUTC(ts);
    void this.is12h;
    const minutes = Math.floor((ts - localDayStart(ts, this.#readOffset(ts))) / 60_000);
    return format.getHoursFunction()(Math.floor(minutes / 60), minutes % 60);
  }
}

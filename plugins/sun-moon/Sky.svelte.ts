import { fetch, format, type LatLon } from '@kovraCore';
import * as v from 'valibot';
import { componentStoreAdapter } from '../shared/state/component-store-adapter/index';
import { fromStore } from 'svelte/store';
import { celestialEvents, findPosition, localDayStart, localNoon, moonPhase } from './astronomy';

const lookupDelayMs = 500;
const firstPauseMs = 1000;
const longestPauseMs = 60_000;

const zoneShape = v.object({
  TZoffset: v.pipe(v.number(), v.minValue(-14), v.maxValue(14)),
  TZabbrev: v.optional(v.fallback(v.string(), ''), ''),
});

/** The last answer; the device's own zone before the first. */
let zone = $state.raw({ TZoffset: -new Date().getTimezoneOffset() / 60, TZabbrev: '' });

/** Sun and moon at a place and the app's time. It lives as long as the component that creates it. */
export class Sky {
  location = $state.raw<LatLon>({ lat: 0, lon: 0 });

  readonly #time = fromStore(componentStoreAdapter('timestamp'));
  readonly #hourFormat = fromStore(componentStoreAdapter('hourFormat'));
  readonly #zuluMode = fromStore(componentStoreAdapter('zuluMode'));

  readonly time = $derived(this.#time.current);
  readonly is12h = $derived(this.#hourFormat.current === '12h');
  readonly showsZulu = $derived(this.#zuluMode.current);
  readonly offset = $derived(zone.TZoffset);
  readonly zoneName = $derived(zone.TZabbrev);
  readonly dayStart = $derived(localDayStart(this.time, this.offset));
  readonly events = $derived(celestialEvents(this.dayStart, this.location, this.offset));
  readonly sun = $derived(findPosition('sun', this.time, this.location));
  readonly moon = $derived(findPosition('moon', this.time, this.location));
  readonly phase = $derived(moonPhase(this.time));

  constructor(location: LatLon) {
    this.location = location;
    let hasAsked = false;
    $effect(() => {
      const [place, noon] = [this.location, localNoon(this.dayStart, this.offset)];
      let isNewest = true;
      let pauseMs = firstPauseMs;
      async function lookUp() {
        hasAsked = true;
        const answer = await fetch.getTimezoneInfo(place, noon, { shape: zoneShape }).catch(() => undefined);
        if (!isNewest) return;
        if (answer) {
          zone = answer.data;
        } else {
          // Meanwhile the times are those of the former zone.
          timer = setTimeout(lookUp, pauseMs);
          pauseMs = Math.min(2 * pauseMs, longestPauseMs);
        }
      }
      let timer = setTimeout(lookUp, hasAsked ? lookupDelayMs : 0);
      return () => {
        isNewest = false;
        clearTimeout(timer);
      };
    });
  }

  /** As the place's clocks show it. */
  formatTime(ts: number): string {
    void this.is12h;
    const minutes = Math.floor((ts - localDayStart(ts, this.offset)) / 60_000);
    return format.getHoursFunction()(Math.floor(minutes / 60), minutes % 60);
  }
}

import { askPatiently, broadcast, http, products } from '@kovraCore';
import { derived, writable } from 'svelte/store';
import * as v from 'valibot';
import { lenient, webAddress } from '../../shared/state/answer-shapes/index';
import { radarEnabled, viewKey } from './stores';

const text = lenient(v.string());
const shape = v.object({ name: text, url: lenient(webAddress), img: text, text, countryCode: text });

const lookUpDelayMs = 200;
const leastMoveDegrees = 0.5;

interface Place {
  lat: number;
  lon: number;
}

/** Who runs the radars in the middle of the map. Where there are none, the last one stays. */
export const radarProvider = writable<v.InferOutput<typeof shape> | undefined>();

/** Keeps the provider current, for the logos and for what the app tells about its data. The answer ends that. */
export function followRadarProvider(): () => void {
  let lookedUpAt: Place | undefined;

  async function lookUp({ lat, lon }: Place, abortSignal: AbortSignal) {
    const path = `/reverse/v3/radar-provider/${lat.toFixed(3)}/${lon.toFixed(3)}`;
    const ask = () => http.get(path, { shape, abortSignal });
    const answer = await askPatiently(ask, abortSignal).catch(() => undefined);
    if (!answer?.data.name || abortSignal.aborted) return;
    radarProvider.set(answer.data);
    products.radar.provider = answer.data.name;
    broadcast.emit('radarProviderChanged');
    lookedUpAt = { lat, lon };
  }

  const isNew = ({ lat, lon }: Place) =>
    !lookedUpAt ||
    Math.max(Math.abs(lat - lookedUpAt.lat), Math.abs(lon - lookedUpAt.lon)) > leastMoveDegrees;

  const lookUps = derived([radarEnabled, viewKey('mapCoords')], ([isOn, place], _set) => {
    if (!isOn || !place || !isNew(place)) return;
    const controller = new AbortController();
    const timer = setTimeout(() => lookUp(place, controller.signal), lookUpDelayMs);
    return () => {
      clearTimeout(timer);
      controller.abort();
    };
  });
  return lookUps.subscribe(() => {});
}

import { onReturn, store, type StoreKey, type StoreValues } from '@kovraCore';
import { derived, readable, writable, type Readable } from 'svelte/store';
import type { FrameCalendar } from '../calendars/FrameCalendar';
import type { RadarCalendar } from '../calendars/RadarCalendar';
import type { SatelliteCalendar } from '../calendars/SatelliteCalendar';
import { serverClock } from './ServerClock';
import {
  archiveTimelineSegments,
  liveTimelineSegments,
  TimelineScale,
  type AnimationRange,
  type LayerType,
} from './timelineScale';

export type PlaySpeed = 'slow' | 'medium' | 'fast';

/** A key of the settings store; it is listened to only for as long as somebody subscribes. */
export function viewKey<Key extends StoreKey, Value extends StoreValues[Key] = StoreValues[Key]>(key: Key) {
  const get = () => store.get(key) as Value;
  return {
    get,
    set: (value: Value) => void store.set(key, value),
    subscribe(run: (value: Value) => void) {
      const id = store.on(key, () => run(get()));
      run(get());
      return () => store.off(id);
    },
  };
}

/** The time that the player shows. */
export const timestamp = viewKey('radsatTimestamp');
export const archiveOn = viewKey('archiveOn');
export const archiveTimestamp = viewKey('archiveTimestamp');
export const satelliteMode = viewKey('satelliteMode');
export const radarCalendar = viewKey<'radarCalendar', RadarCalendar | null>('radarCalendar');
export const satelliteCalendar = viewKey<'satelliteCalendar', SatelliteCalendar | null>('satelliteCalendar');

export const layerType = writable<LayerType>('radar');
export const satelliteEnabled = derived(layerType, (type) => type === 'satellite');
export const radarEnabled = derived(
  [layerType, viewKey('satelliteRadarEnabled')],
  ([type, isOverSatellite]) => type === 'radar' || isOverSatellite,
);

/** The calendar of the timeline. */
export const calendar: Readable<FrameCalendar | null> = derived(
  [radarEnabled, radarCalendar, satelliteCalendar],
  ([isRadar, radar, satellite]) => (isRadar ? radar : satellite),
);

/** Calls back when the present is no longer where it was: after a sleep, or once a server has told the time. */
function onLeap(callback: () => void): () => void {
  const ends = [onReturn(callback), serverClock.onLeap(callback)];
  return () => ends.forEach((end) => end());
}

const leaps = readable(0, (_, update) => onLeap(() => update((count) => count + 1)));

export const scale = derived([calendar, archiveOn, leaps], ([shown, isArchive]) =>
  (shown?.isArchive ?? isArchive)
    ? new TimelineScale(archiveTimelineSegments, shown?.start ?? serverClock.now())
    : new TimelineScale(liveTimelineSegments, serverClock.now()),
);

/** The present, often enough for texts that count minutes. */
export const now = readable(0, (set) => {
  const tell = () => set(serverClock.now());
  tell();
  const timer = setInterval(tell, 10_000);
  const stopListening = onLeap(tell);
  return () => {
    clearInterval(timer);
    stopListening();
  };
});

export const playAnimation = writable(false);
export const playSpeed = writable<PlaySpeed>('medium');
export const range = writable<AnimationRange>('short');
/** The animation goes on into the nowcast. */
export const playAnimationCombined = writable(false);
/** The user holds the timeline. */
export const timeBoxDragging = writable(false);
/** The map moves, or has only just stopped. */
export const mapMoving = writable(false);

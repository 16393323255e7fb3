import { EventManager, onReturn, outlastPause, showLayerTime, store, utils } from '@kovraCore';
import { derived, get } from 'svelte/store';
import type { FrameCalendar } from '../calendars/FrameCalendar';
import { getDayOf, getDayStart } from './archiveDays';
import { RadSatAnimator } from './RadSatAnimator';
import { serverClock } from './ServerClock';
import {
  archiveOn,
  archiveTimestamp,
  calendar,
  layerType,
  playAnimation,
  radarEnabled,
  range,
  scale,
  timeBoxDragging,
  timestamp,
} from './stores';
import { dayMs, minuteMs, rangeHours, type AnimationRange } from './timelineScale';

/** The range of the segment in which playing began last. */
let startedIn: AnimationRange = 'short';

/** Plays the range in which the time stands; one that the user has chosen from there holds. */
export function togglePlaying(): void {
  const isStarting = !get(playAnimation);
  if (isStarting && !archiveOn.get()) {
    const here = get(scale).getRange(timestamp.get());
    if (here !== startedIn || rangeHours[here] > rangeHours[get(range)]) range.set(here);
    startedIn = here;
  }
  playAnimation.set(isStarting);
}

/** Takes the range of the segment in which the user has left the time. */
export function adoptRange(): void {
  startedIn = get(scale).getRange(timestamp.get());
  range.set(startedIn);
}

/** Moves the time, but not beyond the frames. */
export function moveTime(ts: number): void {
  const shown = get(calendar);
  if (shown) timestamp.set(utils.clamp(ts, shown.start, shown.end));
}

/** A time that was left near the newest frame is that frame's. */
export function snapToReferenceTime(): void {
  const shown = get(calendar);
  if (!shown || shown.isArchive) return;
  if (Math.abs(timestamp.get() - shown.refTimeTs) < 3 * minuteMs) timestamp.set(shown.refTimeTs);
}

/** Who looked at the present goes on seeing it when a new calendar comes. */
function snapPlayerTime(next: FrameCalendar, former: FrameCalendar | undefined): void {
  if (next.isArchive) {
    if (!former?.isArchive || former.start !== next.start) timestamp.set(next.start);
    return;
  }
  const isMoving = get(playAnimation) || get(timeBoxDragging);
  if (former && (isMoving || next.refTimeTs === former.refTimeTs)) return;
  const ts = timestamp.get();
  const isNear = Math.abs(ts - next.refTimeTs) < (get(radarEnabled) ? 9 : 16) * minuteMs;
  const isPresent = !former || former.isArchive || ts === former.refTimeTs || isNear;
  timestamp.set(isPresent ? next.refTimeTs : Math.max(ts, get(scale).invert(0)));
}

/** The chosen day as the clocks here have it, else yesterday. Its noon tells which day was meant in another zone. */
function alignArchiveDay(): void {
  const isUtc = store.get('zuluMode');
  const chosenTs = archiveTimestamp.get();
  const inDayTs = chosenTs > 0 ? chosenTs + dayMs / 2 : serverClock.now() - dayMs;
  archiveTimestamp.set(getDayStart(getDayOf(inDayTs, isUtc), isUtc));
}

/** The app's time is the player's. One that is on its way out leaves it to the layer that comes. */
function tellTime(): void {
  if (['radar', 'satellite'].includes(store.get('product'))) showLayerTime(timestamp.get());
}

/** Keeps the player's time in step with calendars and choices, and the app's time with it. The answer ends that. */
export function startPlayerTime(): () => void {
  const events = new EventManager();
  const animator = new RadSatAnimator();
  const stop = () => playAnimation.set(false);
  const showPresent = () => timestamp.set(get(calendar)?.refTimeTs ?? Date.now());
  let former: FrameCalendar | undefined;

  alignArchiveDay();
  timestamp.set(Date.now());
  events.addComponentStoreListener(timestamp, tellTime);
  // What was to take the player's place may be called off.
  events.addStoreListener('product', tellTime);
  events.addStoreListener('timestamp', (ts, UIident) => {
    if (UIident !== 'map') return;
    // A time that is pressed on the map is the picture's, or gives way to it. All others hear of the press first.
    queueMicrotask(() => {
      stop();
      moveTime(ts);
      tellTime();
    });
  });
  events.addComponentStoreListener(calendar, (next) => {
    if (!next) return;
    snapPlayerTime(next, former);
    former = next;
  });
  events.addComponentStoreListener(
    layerType,
    () => {
      stop();
      former = get(calendar) ?? undefined;
      if (!archiveOn.get()) showPresent();
    },
    true,
  );
  events.addStoreListener('archiveOn', (isOn) => {
    stop();
    if (isOn) alignArchiveDay();
  });
  events.addStoreListener('zuluMode', alignArchiveDay);
  events.addStoreListener('archiveTimestamp', stop);
  events.addBroadcastListener('back2home', () => {
    stop();
    archiveOn.set(false);
    showPresent();
  });
  const stopReturns = onReturn((cause, awayMs) => {
    const isOver = cause === 'user' && outlastPause(timestamp.get(), awayMs) === null;
    if (isOver && !archiveOn.get()) showPresent();
  });
  events.addComponentStoreListener(
    derived([playAnimation, range, scale, timestamp], ([isPlaying, played, timeline, ts]) => ({
      played: isPlaying ? played : null,
      segment: timeline.getRange(ts),
    })),
    ({ played, segment }) => {
      // First, so that the range in force does not change twice when playing stops.
      if (!played) store.set('radarPlusSegmentRange', segment);
      store.set('radarPlusAnimationRange', played);
    },
  );

  return () => {
    stop();
    animator.destroy();
    stopReturns();
    events.removeListeners();
    timestamp.set(Date.now());
    store.set('radarPlusAnimationRange', null);
    timeBoxDragging.set(false);
    archiveOn.set(false);
  };
}

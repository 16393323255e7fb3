const hourMs = 3_600_000;
const dayMs = 24 * hourMs;

/** `at` is the moment; the others are the hours from UTC to the zone's clocks before and after it. */
const changes = [
  { zone: 'Europe/Berlin', at: '2026-03-29T01:00Z', before: 1, after: 2 },
  { zone: 'Europe/Berlin', at: '2026-10-25T01:00Z', before: 2, after: 1 },
  { zone: 'Europe/Helsinki', at: '2026-03-29T01:00Z', before: 2, after: 3 },
  { zone: 'Europe/Helsinki', at: '2026-10-25T01:00Z', before: 3, after: 2 },
  { zone: 'America/Denver', at: '2026-03-08T09:00Z', before: -7, after: -6 },
  { zone: 'America/Denver', at: '2026-11-01T08:00Z', before: -6, after: -7 },
  // The day before has 25 hours; in September a day begins at 1:00.
  { zone: 'America/Santiago', at: '2026-04-05T03:00Z', before: -3, after: -4 },
  { zone: 'America/Santiago', at: '2026-09-06T04:00Z', before: -4, after: -3 },
  { zone: 'Australia/Lord_Howe', at: '2026-04-04T15:00Z', before: 11, after: 10.5 },
  { zone: 'Australia/Lord_Howe', at: '2026-10-03T15:30Z', before: 10.5, after: 11 },
  // Its clocks never change.
  { zone: 'Asia/Kathmandu', at: '2026-03-29T01:00Z', before: 5.75, after: 5.75 },
];

/** The changes of the clocks in 2026, in zones of all kinds. */
export const clockChanges = changes.map(({ zone, at, before, after }) => {
  const change = Date.parse(at);
  const getOffset = (ts: number) => (ts < change ? before : after);
  /** What the zone's clocks show, in the UTC fields of a date. */
  const readClock = (ts: number) => new Date(ts + getOffset(ts) * hourMs);
  const findMidnight = (date: number) => {
    const early = date - before * hourMs;
    return early < change ? early : Math.max(date - after * hourMs, change);
  };
  const date = Math.floor(readClock(change).getTime() / dayMs) * dayMs;
  /** When the days begin, from the second one before the change on. */
  const midnights = [-2, -1, 0, 1, 2, 3].map((days) => findMidnight(date + days * dayMs));
  return { zone, at, change, before, after, getOffset, readClock, midnights };
});

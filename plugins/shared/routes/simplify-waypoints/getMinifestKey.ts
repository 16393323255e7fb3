import type { Minifest } from '@kovraCore';

/** Tells the data node which model run the app shows: its reference time in ms, then its groups of steps. */
export const getMinifestKey = ({ ref, dst }: Minifest): string =>
  [Date.parse(ref), ...dst.map((group) => group.join(','))].join(';');

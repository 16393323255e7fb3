import { format } from '@kovraCore';
import { keepCurrent } from '../../time/ticking-now/index';

/** The age of a picture in words, and the classes that put the dot of its freshness before them. */
export const describeWebcamAge = (ts: number | undefined) =>
  keepCurrent(() => ({
    text: ts ? format.howLongAgo(ts) : '',
    className: `fresh-title fresh-title--${format.obsoleteClass((ts ?? 0) / 1000)}`,
  }));

import { format, type StormRecord } from '@kovraCore';
import { keepCurrent } from '../../shared/time/ticking-now/index';

declare const __KOVRA_STORM_PAGES__: { scale: string; modelTerms: string };

export const stormPages = __KOVRA_STORM_PAGES__;

/** The age of the last observation; empty while only the list has told of the storm. */
export const stormUpdatedText = ({ lastObservation }: StormRecord): string =>
  lastObservation?.ts
    ? keepCurrent(() => format.howOld({ ts: lastObservation.ts, useAgo: true, translate: true }))
    : '';

/** Whether it has had or is expected to get the force of a hurricane. */
export const hasCategory = ({ history, forecast }: StormRecord): boolean =>
  [history, ...Object.values(forecast)].flat().some(({ type }) => type !== null && type > 1);

import type { OverlayIdent } from '@kovraCore';
import { airQualityDesc } from './airQualityDesc';
import { flyingDesc } from './flyingDesc';
import { landDesc } from './landDesc';
import { seaDesc } from './seaDesc';
import { weatherDesc } from './weatherDesc';

/** English markup; a text of the group `products` under the overlay's ident takes its place. */
export const overlaysDesc: Partial<Record<OverlayIdent, string>> = {
  ...weatherDesc,
  ...flyingDesc,
  ...seaDesc,
  ...airQualityDesc,
  ...landDesc,
};

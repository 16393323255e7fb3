import { format } from '@kovraCore';

/** Such as `1,234m (4,049ft)`. */
export const formatElevation = (metres: number): string =>
  `${format.thousands(Math.round(metres))}m (${format.m2feetFormatted(metres)}ft)`;

import { format } from '@kovraCore';

export const formatSize = (bytes: number): string =>
  `${format.thousands(Math.max(Math.round(bytes / 1024), 1))} kB`;

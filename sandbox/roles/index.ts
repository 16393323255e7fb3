import type { Role } from '../server/routes';
import { account } from './account';
import { dataNode } from './dataNode';
import { gallery } from './gallery';
import { media } from './media';
import { radar } from './radar';
import { satellite } from './satellite';
import { staticMaps } from './staticMaps';
import { tiles } from './tiles';
import { weatherImages } from './weatherImages';
import { webcams } from './webcams';
import { webSite } from './webSite';

/** The server roles by their path below `/sandbox/`. */
export const roles: Record<string, Role> = {
  'data-node': dataNode,
  account,
  'weather-images': weatherImages,
  tiles,
  'static-maps': staticMaps,
  radar,
  satellite,
  webcams,
  gallery,
  media,
  'web-site': webSite,
};

import { rootScope } from '@kovraCore';

export const RenderQuality = {
  /** Until the first map has its faces, fewer frames leave the device time to load. */
  cubeLoaded: false,
  /** Added to the finest level of a cube map. */
  cubeMapQuality: rootScope.isMobileOrTablet ? -1 : 0,

  /** Animation frames from one drawn frame to the next. */
  get frameSpacing(): number {
    return this.cubeLoaded ? 2 : 6;
  },
};

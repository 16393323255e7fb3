import { rootScope } from '@kovraCore';

/** From the poorest level to the best. Spacings are animation frames from one drawn frame to the next. */
const levels = [
  { fastSpacing: 4, normalSpacing: 8, cubeMapQuality: -2 },
  { fastSpacing: 3, normalSpacing: 8, cubeMapQuality: -1 },
  { fastSpacing: 2, normalSpacing: 6, cubeMapQuality: -1 },
  { fastSpacing: 2, normalSpacing: 6, cubeMapQuality: 0 },
  { fastSpacing: 1, normalSpacing: 4, cubeMapQuality: 0 },
] as const;

/** How much of the device the globe takes. */
export const RenderQuality = {
  POOR: 0,
  LOW: 1,
  NORMAL: 2,
  HIGH: 3,
  ULTRA: 4,

  level: rootScope.isMobileOrTablet ? 2 : 3,
  /** Until the first map has its faces, fewer frames leave the device time to load. */
  cubeLoaded: false,

  setLevel(level: number): void {
    this.level = Math.min(Math.max(Math.round(level), this.POOR), this.ULTRA);
  },
  get psRenderLoopFast(): number {
    return levels[this.level]!.fastSpacing + (this.cubeLoaded ? 0 : 4);
  },
  get psRenderLoopNormal(): number {
    return levels[this.level]!.normalSpacing + (this.cubeLoaded ? 0 : 8);
  },
  /** Added to the finest level of a cube map. */
  get psCubeMapQuality(): number {
    return levels[this.level]!.cubeMapQuality;
  },
};

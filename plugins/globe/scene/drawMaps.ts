import type { GlobeRenderer } from '../engine/GlobeRenderer';
import type { ShaderProgram } from '../engine/ShaderRegistry';
import fs from './map.frag.glsl?raw';
import sphereVs from './sphere.vert.glsl?raw';
import tileVs from './tile.vert.glsl?raw';

/** A mesh of points of the sphere, or a grid that is laid over a part of the Mercator map. */
export type Surface = 'sphere' | 'tile';
export const vertexShaders: Record<Surface, string> = { sphere: sphereVs, tile: tileVs };

/** Coasts and borders, grey over the land, grey over the sea, grey all over, and two maps in their own colours. */
const defineOfLook = {
  darkmap: 'LINES',
  grayLand: 'GRAY_LAND',
  graySea: 'GRAY_SEA',
  gray: 'GRAY',
  sat: 'PICTURE',
  vavudi: 'PICTURE',
};
export type MapLook = keyof typeof defineOfLook;

/** The program for one of the maps; the caller gives it `sTex` for each mesh. */
export function useMapProgram(
  renderer: GlobeRenderer,
  look: MapLook,
  surface: Surface,
  alpha: number,
): ShaderProgram | undefined {
  const sources = { name: 'shMap', vs: vertexShaders[surface], fs };
  return renderer.use(sources, 'normal', [defineOfLook[look], surface.toUpperCase()])?.set({ uAlpha: alpha });
}

import { clearEngineStencil, type EngineMap, getTileProjection } from '@tessera';
import type { CustomRenderMethodInput } from 'maplibre-gl';
import type { Gl } from '../gl/Gl';
import type { ShaderVariant } from '../gl/ShaderVariantCache';
import { tileMeshCache } from './TileMeshCache';
import type { TileCoords } from './TilePreprocessor';

interface DrawTilesOptions<Tile> {
  gl: Gl;
  engineMap: EngineMap;
  shader: ShaderVariant;
  /** From the one that wins where tiles overlap to the one that only fills gaps. */
  tiles: { coords: TileCoords; tile: Tile }[];
  renderArguments: CustomRenderMethodInput;
  /** Binds the tile's textures and sets what the program needs of it. */
  prepare: (tile: Tile) => void;
}

function setProjection(
  gl: Gl,
  { uniformLocations }: ShaderVariant,
  engineMap: EngineMap,
  coords: TileCoords,
): void {
  const data = getTileProjection(engineMap, coords, !engineMap.isMoving());
  gl.uniformMatrix4fv(uniformLocations.u_projection_matrix!, false, data.mainMatrix);
  gl.uniformMatrix4fv(uniformLocations.u_projection_fallback_matrix!, false, data.fallbackMatrix);
  gl.uniform4fv(uniformLocations.u_projection_clipping_plane!, data.clippingPlane);
  gl.uniform4fv(uniformLocations.u_projection_tile_mercator_coords!, data.tileMercatorCoords);
  gl.uniform1f(uniformLocations.u_projection_transition!, data.projectionTransition);
}

/**
 * Draws tiles of a custom layer so that each pixel takes the first tile that covers it. The program is in use
 * already.
 */
export function drawTiles<Tile>(options: DrawTilesOptions<Tile>): void {
  const { gl, engineMap, tiles, renderArguments } = options;
  if (!tiles.length) return;
  gl.disable(gl.DEPTH_TEST);
  gl.disable(gl.CULL_FACE);
  const isChangingProjection = renderArguments.defaultProjectionData.projectionTransition > 0;
  // Tiles of one zoom don't overlap; the stencil would cost each frame some passes over the whole screen.
  const hasOverlaps = isChangingProjection || tiles.some(({ coords }) => coords.z !== tiles[0]!.coords.z);
  if (hasOverlaps) {
    gl.enable(gl.STENCIL_TEST);
    gl.stencilMask(0xff);
    gl.clearStencil(0);
    gl.clear(gl.STENCIL_BUFFER_BIT);
    gl.stencilOp(gl.KEEP, gl.KEEP, gl.REPLACE);
    gl.stencilFunc(gl.NOTEQUAL, 1, 0xff);
  } else {
    gl.disable(gl.STENCIL_TEST);
  }

  drawTileMeshes(options);
  if (hasOverlaps) clearEngineStencil(engineMap);
}

/** Draws each tile with the stencil that is set. */
export function drawTileMeshes<Tile>(options: DrawTilesOptions<Tile>): void {
  const { gl, shader, renderArguments } = options;
  drawPass(options, false);
  // While the projection changes, borders close the seams between tiles.
  if (renderArguments.defaultProjectionData.projectionTransition > 0) drawPass(options, true);

  gl.disableVertexAttribArray(shader.mainAttribLocation);
  gl.bindBuffer(gl.ARRAY_BUFFER, null);
  gl.bindBuffer(gl.ELEMENT_ARRAY_BUFFER, null);
  gl.bindTexture(gl.TEXTURE_2D, null);
}

function drawPass<Tile>(
  { gl, engineMap, shader, tiles, prepare }: DrawTilesOptions<Tile>,
  hasBorders: boolean,
): void {
  let vbo: WebGLBuffer | null = null;
  let ibo: WebGLBuffer | null = null;
  for (const { coords, tile } of tiles) {
    const mesh = tileMeshCache.getTileMesh(engineMap, gl, coords.y, coords.z, hasBorders);
    if (mesh.vbo !== vbo) {
      vbo = mesh.vbo;
      gl.bindBuffer(gl.ARRAY_BUFFER, vbo);
      gl.enableVertexAttribArray(shader.mainAttribLocation);
      gl.vertexAttribPointer(shader.mainAttribLocation, 2, gl.SHORT, false, 4, 0);
    }
    if (mesh.ibo !== ibo) {
      ibo = mesh.ibo;
      gl.bindBuffer(gl.ELEMENT_ARRAY_BUFFER, ibo);
    }
    prepare(tile);
    setProjection(gl, shader, engineMap, coords);
    gl.drawElements(gl.TRIANGLES, mesh.indexCount, gl.UNSIGNED_SHORT, 0);
  }
}

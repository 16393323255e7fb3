/*
 * Draws fires as blended quads in a custom layer of the map engine. Setting fires only stores them
 * and asks for a repaint; the next prerender creates the GPU objects if needed and uploads the
 * numbers, and render then draws them once for each visible copy of the world. Where instancing is
 * available one quad is shared by all fires, else every corner carries its fire's numbers.
 */
import { glUtils, mapUtils, utils } from '@kovraCore';
import type { EngineMap, GpuContext } from '@tessera';
import type { CustomLayerInterface } from 'maplibre-gl';
import type { Fire } from './FireIndex';
import fragmentSource from './fires.frag.glsl?raw';
import vertexSource from './fires.vert.glsl?raw';
import { interpolateByZoom } from './interpolateByZoom';

interface GpuObjects {
  renderer: glUtils.GlRenderer;
  mesh: glUtils.GlMesh;
  hasInstances: boolean;
}

/** Width of the faintest fire in pixels, for the map zooms from 3 on. */
const widthPixels = [0.2, 0.25, 0.5, 0.75, 1, 1.1, 1.2, 1.5, 2, 4, 6, 8, 12, 20, 30, 50].map(
  (size) => 20 * size,
);

/** Two triangles. */
const corners = [0, 0, 1, 0, 1, 1, 1, 1, 0, 1, 0, 0];

/** Each fire's place in world widths, then the measures of its power and its area that the shader knows. */
function toNumbers(fires: readonly Fire[]): Float32Array {
  const numbers = new Float32Array(4 * fires.length);
  let to = 0;
  for (const { lat, lon, frp, fireArea } of fires) {
    numbers[to++] = utils.lonDegToXUnit(lon);
    numbers[to++] = utils.latDegToYUnit(lat);
    // Power 5000 gives 0.1 and power 10 about 0.027; below roughly 2.3 the lower limit of 0.01
    // holds.
    numbers[to++] = utils.clamp((0.1 * Math.log(frp)) / Math.log(5000), 0.01, 0.25);
    // An area of 100 gives 2; whatever is below 1 would be negative and counts as 0.
    numbers[to++] = Math.max(0, Math.log10(fireArea));
  }
  return numbers;
}

/** Fires as glowing spots on the GPU. */
export class FiresLayer implements CustomLayerInterface {
  readonly id = 'firespots';
  readonly type = 'custom';
  private engineMap: EngineMap | null = null;
  private gpu: GpuObjects | null = null;
  private hasFailed = false;
  private fires: readonly Fire[] = [];
  private isUploaded = false;

  /** They are drawn in the next frame. */
  setFires(fires: readonly Fire[]): void {
    this.fires = fires;
    this.isUploaded = false;
    this.engineMap?.triggerRepaint();
  }

  onAdd(engineMap: EngineMap): void {
    this.engineMap = engineMap;
  }

  onRemove(_engineMap: EngineMap, gl: GpuContext): void {
    this.gpu?.renderer.destroy(gl);
    this.gpu = null;
    this.engineMap = null;
    // The fires themselves are kept, so a layer that is added again uploads them to new GPU
    // objects.
    this.isUploaded = false;
  }

  prerender(gl: GpuContext): void {
    if (this.isUploaded || gl.isContextLost()) return;
    this.gpu ??= this.createGpuObjects(gl);
    if (this.gpu) upload(gl, this.gpu, toNumbers(this.fires));
    // Set even if the GPU objects could not be made, so that later frames do not repeat the work.
    this.isUploaded = true;
  }

  render(gl: GpuContext): void {
    const { engineMap, gpu, fires } = this;
    if (!engineMap || !gpu || !fires.length) return;
    const { min: southWest, max: northEast } = mapUtils.lngLatBoundsToMercator(engineMap.getBounds());
    // Mercator y grows to the south, so the southern edge has the larger value.
    const [width, height] = [northEast.x - southWest.x, southWest.y - northEast.y];
    const zoom = utils.getTesseraZoom(engineMap.getZoom());
    // Clip space is 2 units wide: 20 pixels on a map of 1000 give 0.04.
    const size = (2 * interpolateByZoom(widthPixels, zoom)) / engineMap.transform.width;
    const { renderer, hasInstances } = gpu;
    renderer.updateUniformValue('u_view', [width, height, southWest.x, northEast.y]);
    gl.disable(gl.DEPTH_TEST);
    gl.disable(gl.CULL_FACE);
    gl.enable(gl.BLEND);
    gl.blendFuncSeparate(gl.ONE, gl.ONE_MINUS_SRC_ALPHA, gl.ONE, gl.ONE);
    // A view from x 0.9 to 1.1 draws copies 0 and 1.
    for (let worldCopy = Math.floor(southWest.x); worldCopy < northEast.x; worldCopy++) {
      renderer.updateUniformValue('u_size', [size, (size * width) / height, worldCopy]);
      // Without instances the vertex stream already holds all fires, so one pass draws them.
      renderer.render(gl, gl.TRIANGLES, hasInstances ? fires.length : 1);
    }
  }

  private createGpuObjects(gl: GpuContext): GpuObjects | null {
    if (this.hasFailed) return null;
    const renderer = new glUtils.GlRenderer(this.id);
    renderer.initFromSources(gl, vertexSource, fragmentSource);
    const program = renderer.getAttachedShader();
    if (!program) {
      this.hasFailed = true;
      return null;
    }
    renderer.registerUniformRecord(gl, 'u_view', glUtils.GlslDataType.FVec4);
    renderer.registerUniformRecord(gl, 'u_size', glUtils.GlslDataType.FVec3);
    const mesh = new glUtils.GlMesh(gl, new Float32Array(corners), null, true);
    const [uv, fire] = [{ a_uv: { components: 2 } }, { components: 4 }];
    const hasInstances = mesh.initInstancing(gl);
    mesh.registerShaderGeometryLayout(gl, program, hasInstances ? uv : { ...uv, a_fire: fire });
    // The stream starts empty and is filled by upload; divisor 1 moves it on once per fire instead
    // of once per corner.
    if (hasInstances) {
      mesh.setInstanceStream(gl, program, new Float32Array(), { a_fire: { ...fire, divisor: 1 } });
    }
    renderer.addMesh(mesh);
    return { renderer, mesh, hasInstances };
  }
}

/** Without instances each corner carries the fire's numbers. */
function upload(gl: GpuContext, { mesh, hasInstances }: GpuObjects, numbers: Float32Array): void {
  if (hasInstances) {
    mesh.updateInstanceStream(gl, numbers);
    return;
  }
  // Four numbers of a fire become 6 corners of 2 + 4 numbers, which is 36, or 9 for each.
  const vertices = new Float32Array(9 * numbers.length);
  let to = 0;
  for (let at = 0; at < numbers.length; at += 4) {
    for (let i = 0; i < corners.length; i += 2, to += 6) {
      vertices.set([corners[i]!, corners[i + 1]!], to);
      vertices.set(numbers.subarray(at, at + 4), to + 2);
    }
  }
  mesh.updateVertexStream(gl, 0, vertices);
}

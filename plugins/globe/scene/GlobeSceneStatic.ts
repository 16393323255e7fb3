/*
 * Draws what wraps the whole sphere: pictured maps, weather colours with the danger areas, labels
 * and the graticule. Weather and the plain grey go on one Mercator sphere, pictured maps on a set
 * of cube faces. Except for the labels, which draw themselves, a layer first asks for its shader
 * program and is skipped while there is none. Meshes and pictures are kept between frames and
 * belong to the scene until `release`.
 */
import type { GlobeMesh } from '../engine/GlobeMesh';
import type { GlobeRenderer } from '../engine/GlobeRenderer';
import { StaticLabelSet } from '../labels/StaticLabelSet';
import type { ColorMapPainter } from '../weather/ColorMapPainter';
import type { GlobeOverlay } from '../weather/GlobeOverlay';
import { CubeMap, type CubeMapName } from './CubeMap';
import { type MapLook, useMapProgram } from './drawMaps';
import { createCubeFaces, createGraticule, createMercatorGlobe } from './GlobeModel';
import graticuleFs from './graticule.frag.glsl?raw';
import graticuleVs from './graticule.vert.glsl?raw';
import { SphereMesh } from './SphereMesh';

const shGraticule = { name: 'shGraticule', vs: graticuleVs, fs: graticuleFs };

/**
 * `gray` has no entry because it is drawn without a picture. `grayLand` and `graySea` share one
 * set of pictures and differ in the shader's define.
 */
const cubeMapOfLook: Record<Exclude<MapLook, 'gray'>, CubeMapName> = {
  darkmap: 'darkmap',
  grayLand: 'grayland',
  graySea: 'grayland',
  sat: 'sat',
  vavudi: 'vavudi',
};

/** Draws the globe from pictures of the whole Earth. */
export class GlobeSceneStatic {
  private readonly labels: StaticLabelSet;
  private readonly globe: SphereMesh;
  private readonly cube: SphereMesh[];
  /** Loaded when they are first drawn. */
  private readonly cubeMaps = new Map<CubeMapName, CubeMap>();
  private graticule: GlobeMesh | undefined;

  constructor(
    private readonly renderer: GlobeRenderer,
    private readonly painter: ColorMapPainter,
  ) {
    this.globe = new SphereMesh(renderer, createMercatorGlobe());
    this.cube = createCubeFaces().map((face) => new SphereMesh(renderer, face));
    // Creates this cube map ahead of its first drawing; the others wait for `drawMap`.
    this.getCubeMap('darkmap');
    this.labels = new StaticLabelSet(renderer);
  }

  drawMap(look: MapLook, alpha: number): void {
    const program = useMapProgram(this.renderer, look, 'sphere', alpha);
    if (!program) return;
    if (look === 'gray') return this.globe.render(program);
    // A texture's position picks the face it is drawn on, so both lists must keep the same order.
    // A face whose texture isn't ready is left out of this frame without holding up the others.
    for (const [face, texture] of this.getCubeMap(cubeMapOfLook[look]).textures.entries()) {
      if (texture.isReady) this.cube[face]!.render(program.set({ sTex: texture }));
    }
  }

  drawColorMap({ frame, dangerFrames, hasWholeDangers }: GlobeOverlay, alpha: number): void {
    const { painter, globe } = this;
    // Without a frame the colours are skipped, but the dangers can still be drawn.
    const program = frame && painter.use(frame.layer, frame, 'sphere', alpha);
    if (program) globe.render(program);
    if (!dangerFrames.length) return;
    const cells = dangerFrames.map(({ texture }) => texture);
    const dangers = painter.dangers.use(cells, hasWholeDangers, 'sphere', alpha);
    if (dangers) globe.render(dangers);
  }

  drawLabels(alpha: number): void {
    this.labels.render(alpha);
  }

  drawGraticule(): void {
    const program = this.renderer.use(shGraticule, 'normal');
    // The mesh is made at the first drawing that has a program, so `release` may find none.
    if (program) (this.graticule ??= this.renderer.createMesh(createGraticule())).render(program);
  }

  release(): void {
    const { labels, globe, cube, cubeMaps, graticule } = this;
    for (const part of [labels, globe, ...cube, ...cubeMaps.values(), graticule]) part?.release();
  }

  private getCubeMap(name: CubeMapName): CubeMap {
    const map = this.cubeMaps.get(name) ?? new CubeMap(this.renderer, name);
    this.cubeMaps.set(name, map);
    return map;
  }
}

import { baseMap, EventManager, glUtils, map as mapModule } from '@kovraCore';
import type { EngineMap, GpuContext } from '@tessera';
import type { CustomLayerInterface } from 'maplibre-gl';
import { getParticleStyle, type ParticleStyle } from './getParticleStyle';
import { ParticlePool, type ParticleScene } from './ParticlePool';
import { createPrograms } from './programs';
import { VectorField, type VectorData } from './VectorField';
import { growView, placeInView, type View } from './views';

/** After a pause the particles go on where they were. */
const longestFrameS = 0.1;
const fadeInPerS = 1.8;
/** Page pixels around the view in which trails end unseen. */
const margin = 24;
/** Waves hardly move: their crests need a thickness of their own, in page pixels. */
const crestPixels = 1.5;
/** Engine zoom from which the detailed base map lies over the weather. */
const highZoom = baseMap.grayMapZoomEnd - 0.5;

interface GpuObjects {
  vectors: VectorField;
  pool: ParticlePool;
}

/**
 * Particles that move with the wind, the currents or the waves. All of them live on the GPU; they stay on the map
 * while it moves.
 */
export class ParticleLayer implements CustomLayerInterface {
  readonly id = 'gl-particles';
  readonly type = 'custom';
  enabled = false;
  lastBucket: number = mapModule.layerOrder.PARTICLES;
  /** The part of the particles that the device can afford. */
  share = 1;
  private readonly glObj = new glUtils.GlObj(true);
  private readonly events = new EventManager();
  private gpu: GpuObjects | null = null;
  private creationTimer: ReturnType<typeof setTimeout> | undefined;
  private isCreationDue = false;
  private hasFailed = false;
  private engineMap: EngineMap | null = null;
  private data: VectorData | null = null;
  private newData: VectorData | null = null;
  private area: View | null = null;
  private style: ParticleStyle | null = null;
  private lastTimeS = 0;
  private alpha = 0;

  onAdd(engineMap: EngineMap, gl: GpuContext): void {
    this.engineMap = engineMap;
    this.glObj.context = gl as WebGLRenderingContext;
    this.events.addEngineListener(engineMap, 'zoom', () => this.onZoom());
    this.enabled = true;
    this.alpha = 0;
    this.onZoom();
  }

  onRemove(): void {
    this.enabled = false;
    this.events.removeListeners();
    this.gpu?.vectors.destroy();
    this.data = this.newData = this.area = null;
  }

  /** Takes effect in the next frame. */
  setNewWindData(data: VectorData): void {
    if (!this.enabled) return;
    this.newData = data;
    this.engineMap?.triggerRepaint();
  }

  /** Moves the particles. */
  prerender(): void {
    if (!this.enabled) return;
    if (!this.gpu && !this.isCreationDue) return this.planCreation();
    const gpu = (this.gpu ??= this.createGpuObjects());
    if (!gpu) return;
    if (this.newData) {
      this.data = this.newData;
      this.newData = null;
      gpu.vectors.build(this.data);
    }
    const now = performance.now() / 1000;
    const frameS = Math.min(now - this.lastTimeS, longestFrameS);
    this.lastTimeS = now;
    const { data } = this;
    if (!data || !gpu.vectors.texture) return;

    const { map } = mapModule;
    const size = map.getSize();
    this.style = getParticleStyle(data.settings, {
      width: size.x + 2 * margin,
      height: size.y + 2 * margin,
      zoom: Math.round(map.getZoom()),
      pixelRatio: map.webGLPixelRatio,
      isWaves: data.params.particlesIdent === 'waves',
      isHighZoom: this.isHighZoom(),
      share: this.share,
    });
    const { min, max } = map.getMercatorBounds();
    const view = { left: min.x, top: min.y, width: max.x - min.x, height: max.y - min.y };
    const area = growView(view, margin / size.x, margin / size.y);
    const oldArea = placeInView(this.area ?? area, area);
    this.area = area;
    gpu.pool.move(frameS * 60, this.style, this.getScene(area), oldArea);
    this.alpha = Math.min(1, this.alpha + frameS * fadeInPerS);
  }

  render(): void {
    const { gpu, style, data, area } = this;
    if (!this.enabled || !gpu?.vectors.texture || !style || !data || !area) return;
    const kind = data.params.particlesIdent ?? 'wind';
    const crest = kind === 'waves' ? crestPixels * mapModule.map.webGLPixelRatio : 0;
    const extraLength = crest * data.settings.options.glParticleLengthEx;
    gpu.pool.draw(kind, style, this.getScene(area), extraLength, this.alpha);
  }

  private getScene(area: View): ParticleScene {
    const { vectors } = this.gpu!;
    const { width, height } = this.engineMap!.getCanvas();
    const grown = 2 * margin * mapModule.map.webGLPixelRatio;
    return {
      vectors,
      vectorPlace: vectors.getPlacement(area),
      width: width + grown,
      height: height + grown,
      scale: [1 + grown / width, 1 + grown / height],
    };
  }

  private readonly isHighZoom = () => this.engineMap!.getZoom() >= highZoom;

  /** The detailed base map of high zooms would hide the particles. */
  private onZoom(): void {
    const { PARTICLES, PARTICLES_HIGH_ZOOM } = mapModule.layerOrder;
    const bucket = this.isHighZoom() ? PARTICLES_HIGH_ZOOM : PARTICLES;
    if (bucket === this.lastBucket) return;
    this.lastBucket = bucket;
    mapModule.map.moveEngineOrderedLayerToBucket(this.id, bucket);
  }

  /** The first picture of the weather goes before. */
  private planCreation(): void {
    if (!this.newData?.tiles.length) return;
    this.creationTimer ??= setTimeout(() => {
      this.isCreationDue = true;
      this.engineMap?.triggerRepaint();
    });
  }

  private createGpuObjects(): GpuObjects | null {
    if (this.hasFailed) return null;
    const programs = createPrograms(this.glObj);
    this.hasFailed = !programs;
    return (
      programs && {
        vectors: new VectorField(this.glObj, programs),
        pool: new ParticlePool(this.glObj, programs),
      }
    );
  }
}

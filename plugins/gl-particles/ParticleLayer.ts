import { baseMap, EventManager, glUtils, map as mapModule } from '@kovraCore';
import type { EngineMap, GpuContext } from '@tessera';
import type { CustomLayerInterface } from 'maplibre-gl';
import { getParticleStyle, type ParticleStyle } from './getParticleStyle';
import { ParticlePool } from './ParticlePool';
import { createPrograms, type Programs } from './programs';
import { TrailImage } from './TrailImage';
import { VectorField, type VectorData } from './VectorField';
import { placeInView, type View } from './views';

/** After a pause the particles go on where they were. */
const longestFrameS = 0.1;
const fadeInPerS = 1.8;
/** Trails on dense screens are soft enough with fewer pixels. */
const denseScreen = { ratio: 1.5, scale: 0.8 };
/** Engine zoom from which the detailed base map lies over the weather. */
const highZoom = baseMap.grayMapZoomEnd - 0.5;

interface GpuObjects {
  programs: Programs;
  vectors: VectorField;
  pool: ParticlePool;
  trails: TrailImage;
}

/**
 * Particles that move with the wind, the currents or the waves. All of them live on the GPU; they stay on the map
 * while it moves.
 */
export class ParticleLayer implements CustomLayerInterface {
  readonly id = 'gl-particles';
  readonly type = 'custom';
  enabled = false;
  needClear = true;
  lastBucket: number = mapModule.layerOrder.PARTICLES;
  /** The part of the particles that the device can afford. */
  share = 1;
  private readonly glObj = new glUtils.GlObj(true);
  private readonly events = new EventManager();
  private gpu: GpuObjects | null = null;
  private hasFailed = false;
  private engineMap: EngineMap | null = null;
  private data: VectorData | null = null;
  private newData: VectorData | null = null;
  private view: View | null = null;
  private style: ParticleStyle | null = null;
  private lastTimeS = 0;
  private alpha = 0;

  onAdd(engineMap: EngineMap, gl: GpuContext): void {
    this.engineMap = engineMap;
    this.glObj.context = gl as WebGLRenderingContext;
    this.events.addEngineListener(engineMap, 'zoom', () => this.onZoom());
    this.enabled = true;
    this.needClear = true;
    this.onZoom();
  }

  onRemove(): void {
    this.enabled = false;
    this.events.removeListeners();
    this.gpu?.trails.destroy();
    this.gpu?.vectors.destroy();
    this.data = this.newData = this.view = null;
  }

  /** Takes effect in the next frame. */
  setNewWindData(data: VectorData): void {
    if (!this.enabled) return;
    this.newData = data;
    this.engineMap?.triggerRepaint();
  }

  /** Moves the particles and draws them into the picture of their trails. */
  prerender(): void {
    const gpu = (this.gpu ??= this.createGpuObjects());
    if (!this.enabled || !gpu) return;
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
    const { min, max } = map.getMercatorBounds();
    const view = { left: min.x, top: min.y, width: max.x - min.x, height: max.y - min.y };
    const oldView = placeInView(this.view ?? view, view);
    this.view = view;

    const { width, height } = this.engineMap!.getCanvas();
    const pixelRatio = map.webGLPixelRatio;
    const kind = data.params.particlesIdent ?? 'wind';
    const size = map.getSize();
    const style = getParticleStyle(data.settings, {
      width: size.x,
      height: size.y,
      zoom: Math.round(map.getZoom()),
      pixelRatio,
      isWaves: kind === 'waves',
      share: this.share,
    });
    this.style = style;
    const distance = style.speed * frameS;
    const step = [distance / width, distance / height] as const;
    const vectorPlace = gpu.vectors.getPlacement(view);
    gpu.pool.move(frameS * 60, style, gpu.vectors, vectorPlace, step, oldView);

    gpu.trails.resize(width, height, pixelRatio > denseScreen.ratio ? denseScreen.scale : 1);
    if (this.needClear) gpu.trails.clear();
    this.needClear = false;
    gpu.trails.fade(style.fadeScale ** (frameS * 60), oldView);
    const { glParticleLengthEx } = data.settings.options;
    const extraLength = kind === 'waves' ? glParticleLengthEx : 0;
    gpu.pool.draw(kind, style, gpu.vectors, vectorPlace, step, { width, height }, extraLength);
    this.alpha = Math.min(1, this.alpha + frameS * fadeInPerS);
  }

  render(): void {
    if (!this.enabled || !this.gpu || !this.style || !this.data) return;
    const { mulRGB, mulA, mulAZoomed } = this.style;
    const isHighZoom = this.engineMap!.getZoom() >= highZoom;
    const grey = 0.4 * mulRGB;
    const color = isHighZoom ? [0.5, 0, 0.4, mulAZoomed] : [grey, grey, grey, 0.4 * mulA];
    this.gpu.trails.copy(color.map((part) => part * this.alpha) as [number, number, number, number]);
  }

  /** The detailed base map of high zooms would hide the particles. */
  private onZoom(): void {
    const { PARTICLES, PARTICLES_HIGH_ZOOM } = mapModule.layerOrder;
    const bucket = this.engineMap!.getZoom() < highZoom ? PARTICLES : PARTICLES_HIGH_ZOOM;
    if (bucket === this.lastBucket) return;
    this.lastBucket = bucket;
    mapModule.map.moveEngineOrderedLayerToBucket(this.id, bucket);
  }

  private createGpuObjects(): GpuObjects | null {
    if (this.hasFailed) return null;
    const programs = createPrograms(this.glObj);
    this.hasFailed = !programs;
    return (
      programs && {
        programs,
        vectors: new VectorField(this.glObj, programs),
        pool: new ParticlePool(this.glObj, programs),
        trails: new TrailImage(this.glObj, programs),
      }
    );
  }
}

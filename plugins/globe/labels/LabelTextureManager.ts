import type { Texture2D } from '../../shared/map/gl-lib/index';
import type { GlobeMesh } from '../engine/GlobeMesh';
import type { GlobeRenderer } from '../engine/GlobeRenderer';
import { drawSprites, type Rect, SpriteBuilder } from '../engine/sprites';
import { getLabelLanguage, type Label } from './labelTiles';

/** By rank. */
const fontSizes = [10.5, 9.5, 11, 11, 10, 9, 9];
const rowHeight = 16;
const baseline = 11;
const margin = 3;
const white = [255, 255, 255, 255];
/** Letters of these scripts join or stack, so they can't be set apart. */
const unsplittable = /[\p{Script=Arabic}\p{Mark}\p{Script=Thai}]/u;

const getFont = (rank: number) =>
  `400 ${fontSizes[rank - 1]}px 'Helvetica Neue', Arial, Helvetica, sans-serif`;
const isCountry = ({ rank }: Label) => rank <= 2;

function getText(label: Label): string {
  if (!isCountry(label) || unsplittable.test(label.text)) return label.text;
  return [...label.text.toLocaleUpperCase(getLabelLanguage())].join('  ');
}

/** Names of rank n begin to show when the globe is n times as wide as this, in layout pixels. */
export const leastGlobeSize = 800;

/** Writes names into a texture, each of them once, and draws them on the globe. */
export class LabelTextureManager {
  private readonly context: CanvasRenderingContext2D;
  private readonly texture: Texture2D;
  /** Device pixels for a layout pixel. */
  private scale: number;
  /** Wider letters than usual need a larger globe. */
  private readonly textScale: number;
  private readonly places = new Map<Label, Rect>();
  private labels: readonly Label[] = [];
  /** The next free place, in device pixels. */
  private pen = { x: 0, y: 0 };
  private mesh: GlobeMesh | undefined;

  /** `size` is the side of the texture. */
  constructor(
    private readonly renderer: GlobeRenderer,
    private readonly size: number,
  ) {
    const canvas = Object.assign(document.createElement('canvas'), { width: size, height: size });
    this.context = canvas.getContext('2d', { willReadFrequently: true })!;
    this.texture = renderer.texMan.newTexture2D({ filter: 'NN' });
    this.scale = renderer.control.pxRatio;
    this.context.font = getFont(1);
    this.textScale = this.context.measureText('M'.repeat(10)).width / 85;
  }

  /** Shows these names from now on, as many of the first ones as there is room for; gives their number. */
  setLabels(labels: readonly Label[]): number {
    const { context, places, size } = this;
    const { pxRatio } = this.renderer.control;
    this.labels = labels;
    if (this.scale !== pxRatio) this.clear();
    this.scale = pxRatio;
    const hadOthers = places.size > 0;
    let isChanged = labels.some((label) => !places.has(label));
    if (!labels.every((label) => this.place(label)) && hadOthers) {
      this.clear();
      labels.every((label) => this.place(label));
      isChanged = true;
    }
    if (isChanged) this.texture.setPixels({ levels: [context.canvas], sx: size, sy: size, channels: 4 });

    const builder = new SpriteBuilder();
    const placed = labels.filter((label) => places.has(label));
    for (const label of placed) {
      const source = places.get(label)!;
      const [, , width, height] = source;
      const box = [-Math.round(width / 2), -Math.round(height / 2), width, height] as const;
      builder.addSprite({ point: label.point, box, source, color: white, rank: label.rank });
    }
    this.mesh?.release();
    this.mesh = this.renderer.createMesh(builder.finish());
    return placed.length;
  }

  render(alpha: number): void {
    const { renderer, texture } = this;
    // The page has been zoomed, or its window moved to another screen.
    if (this.mesh && this.scale !== renderer.control.pxRatio) this.setLabels(this.labels);
    const { mesh } = this;
    const rankFade = (10 * leastGlobeSize * this.textScale) / renderer.control.globeSize;
    if (!mesh || rankFade >= 10) return;
    drawSprites(renderer, mesh, {
      texture,
      variant: 'TEXTS',
      scale: 1,
      alpha,
      rimFade: [0.4, 0.65],
      rankFade,
    });
  }

  release(): void {
    this.mesh?.release();
    this.texture.release();
  }

  private clear(): void {
    this.context.clearRect(0, 0, this.size, this.size);
    this.places.clear();
    this.pen = { x: 0, y: 0 };
  }

  /** False when the texture is full. */
  private place(label: Label): boolean {
    const { context, scale, size } = this;
    if (this.places.has(label)) return true;
    const text = getText(label);
    context.font = getFont(label.rank);
    const width = Math.min(size, Math.ceil((context.measureText(text).width + 2 * margin) * scale));
    const height = Math.ceil(rowHeight * scale);
    const { x, y } = this.pen.x + width > size ? { x: 0, y: this.pen.y + height } : this.pen;
    if (y + height > size) return false;

    context.save();
    context.setTransform(scale, 0, 0, scale, x, y);
    context.lineJoin = 'round';
    context.lineWidth = 2.5;
    context.strokeStyle = 'rgb(0 0 0 / 0.7)';
    context.strokeText(text, margin, baseline);
    context.fillStyle = isCountry(label) ? '#f0f0e0' : '#fff';
    context.fillText(text, margin, baseline);
    context.restore();
    this.places.set(label, [x, y, width, height]);
    this.pen = { x: x + width, y };
    return true;
  }
}

import { EventManager, type IsolineData } from '@kovraCore';
import { FadingDataList } from '../engine/FadingDataList';
import type { GlobeMesh } from '../engine/GlobeMesh';
import type { GlobeRenderer } from '../engine/GlobeRenderer';
import { ramp } from '../engine/GlobeUtils';
import type { PoiIconAtlas } from '../markers/PoiIconAtlas';
import { createGeometry } from './IsolineGeometry';
import fs from './isolines.frag.glsl?raw';
import vs from './isolines.vert.glsl?raw';

type Meshes = Record<keyof ReturnType<typeof createGeometry>, GlobeMesh>;

const shIsolines = { name: 'shIsolines', vs, fs };

/** The lines that the isolines' plugin sends; on a larger globe also their values, highs and lows. */
export class GlobeIsolinesRenderer {
  private readonly events = new EventManager();
  private readonly meshes: FadingDataList<Meshes>;

  constructor(
    private readonly renderer: GlobeRenderer,
    private readonly atlas: PoiIconAtlas,
  ) {
    this.meshes = new FadingDataList(renderer, (meshes) =>
      Object.values(meshes).forEach((mesh) => mesh.release()),
    );
    this.events.addBroadcastListener('globe-isolines', (data) => this.onData(data));
  }

  render(): void {
    this.meshes.render((meshes, alpha) => this.renderIsolines(meshes, alpha));
  }

  release(): void {
    this.events.removeListeners();
    this.meshes.release();
  }

  private onData(data: IsolineData | null): void {
    if (!data) return this.meshes.newData(undefined);
    const { lines, labels, centres } = createGeometry(data);
    const { renderer } = this;
    this.meshes.newData({
      lines: renderer.createMesh(lines),
      labels: renderer.createMesh(labels),
      centres: renderer.createMesh(centres),
    });
  }

  private renderIsolines({ lines, labels, centres }: Meshes, blending: number): void {
    const { renderer, atlas } = this;
    const { globeSizePx: size, pxRatio } = renderer.control;
    // On a dense screen they would be too fine to be read.
    const enlargement = Math.max(1, 0.8 * pxRatio);
    const uAlpha = ramp(size, 300, 2000) * blending;
    const program = uAlpha > 0.01 && renderer.use(shIsolines, 'normal');
    if (program) lines.render(program.set({ uAlpha, uHalfWidth: (2 * enlargement) / size }));

    const look = {
      scale: 0.7 * Math.min(size / 2000, 1) * enlargement,
      alpha: ramp(size, 1600, 2200) * blending,
    };
    if (!look.alpha) return;
    atlas.draw(labels, { ...look, variant: 'TURNED' });
    atlas.draw(centres, look);
  }
}

/*
 * Turns each broadcast of isoline data into meshes and draws them on the globe frame by frame. New
 * data goes into a fading list, which hands the meshes back with their opacity at drawing time.
 * Lines come first, in one of two levels of detail chosen by the globe's size, and only those
 * patches that are in view; labels and centres follow on larger globes.
 */
import { EventManager, type IsolineData } from '@kovraCore';
import { vec3 } from 'gl-matrix';
import { FadingDataList } from '../engine/FadingDataList';
import type { GlobeMesh } from '../engine/GlobeMesh';
import type { GlobeRenderer } from '../engine/GlobeRenderer';
import { ramp } from '../engine/GlobeUtils';
import type { PoiIconAtlas } from '../markers/PoiIconAtlas';
import { createGeometry, smallGlobe } from './IsolineGeometry';
import type { LinePatch, Ribbons } from './RibbonBuilder';
import fs from './isolines.frag.glsl?raw';
import vs from './isolines.vert.glsl?raw';

interface Lines {
  mesh: GlobeMesh;
  patches: LinePatch[];
}
type Meshes = Record<'lines' | 'plainLines', Lines> &
  Record<'labels' | 'centres', GlobeMesh> &
  Pick<IsolineData, 'mayShow'>;

const shIsolines = { name: 'shIsolines', vs, fs };
/** The cosine to the viewer up to which the lines are faded out; the shader has it, too. */
const rimCosine = 0.2;

/** The lines that the isolines' plugin sends; on a larger globe also their values, highs and lows. */
export class GlobeIsolinesRenderer {
  private readonly events = new EventManager();
  private readonly meshes: FadingDataList<Meshes>;

  constructor(
    private readonly renderer: GlobeRenderer,
    private readonly atlas: PoiIconAtlas,
  ) {
    this.meshes = new FadingDataList(renderer, ({ lines, plainLines, labels, centres }) =>
      [lines.mesh, plainLines.mesh, labels, centres].forEach((mesh) => mesh.release()),
    );
    this.events.addBroadcastListener('globe-isolines', (data) => this.onData(data));
  }

  render(): void {
    this.meshes.render((meshes, alpha) => {
      // Asked again at each drawing, so the sender can hide the lines without sending new data.
      if (meshes.mayShow()) this.renderIsolines(meshes, alpha);
    });
  }

  release(): void {
    // Comes first, so that no broadcast can still bring new meshes into a list that has been
    // released.
    this.events.removeListeners();
    this.meshes.release();
  }

  private onData(data: IsolineData | null): void {
    if (!data) return this.meshes.newData(undefined);
    const { lines, plainLines, labels, centres } = createGeometry(data);
    const { renderer } = this;
    const createLines = ({ geometry, patches }: Ribbons): Lines => ({
      mesh: renderer.createMesh(geometry),
      patches,
    });
    this.meshes.newData({
      lines: createLines(lines),
      plainLines: createLines(plainLines),
      labels: renderer.createMesh(labels),
      centres: renderer.createMesh(centres),
      mayShow: data.mayShow,
    });
  }

  private renderIsolines({ lines, plainLines, labels, centres }: Meshes, blending: number): void {
    const { renderer, atlas } = this;
    const { globeSizePx: size, pxRatio } = renderer.control;
    // On a dense screen they would be too fine to be read.
    const enlargement = Math.max(1, 0.8 * pxRatio);
    const uAlpha = ramp(size, 300, 2000) * blending;
    const program = uAlpha > 0.01 && renderer.use(shIsolines, 'normal');
    if (program) {
      // The globe's radius is size / 2 pixels, so 2 / size is one pixel in radii: the half width
      // is `enlargement` pixels, 1.6 at a pixel ratio of 2.
      program.set({ uAlpha, uHalfWidth: (2 * enlargement) / size });
      const { mesh, patches } = size > smallGlobe ? lines : plainLines;
      for (const [first, end] of this.listRunsInView(patches)) mesh.render(program, end - first, first);
    }

    const look = {
      scale: 0.7 * Math.min(size / 2000, 1) * enlargement,
      alpha: ramp(size, 1600, 2200) * blending,
    };
    if (!look.alpha) return;
    atlas.draw(labels, { ...look, variant: 'TURNED' });
    atlas.draw(centres, look);
  }

  /** Vertices from the first up to the second of each pair. */
  private listRunsInView(patches: readonly LinePatch[]): [first: number, end: number][] {
    const { camera } = this.renderer;
    const runs: [number, number][] = [];
    for (const { first, end, centre, radius } of patches) {
      // Within the sphere the cosine exceeds that of the centre by at most the radius: 0.05 with a
      // radius of 0.1 gives 0.15, so the whole patch is below 0.2 and faded out.
      if (vec3.dot(centre, camera.dirToCam) + radius < rimCosine) continue;
      if (!camera.checkBoundSphere(centre, radius)) continue;
      const run = runs.at(-1);
      // Patches that follow on from each other share a draw call: 0 to 60, 60 to 120 and 180 to
      // 240 become 0 to 120 and 180 to 240. A skipped patch opens a new run.
      if (run?.[1] === first) run[1] = end;
      else runs.push([first, end]);
    }
    return runs;
  }
}

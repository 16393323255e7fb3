/*
 * Draws the bolts of the frames in a scene, either straight from their meshes or, while a crowded
 * map is panned, from a texture that holds them all. `prerender` has to run before `render`, as it
 * makes, keeps or drops the snapshot that `render` then looks for. Both rely on what the last
 * drawing of bolts noted: its zoom, its bolt count and its reference time. The meshes are shared
 * and not updated here, so they must already fit the view.
 */
import { store } from '@kovraCore';
import { containsArea, getUvTransform, type View } from '../composites/tileGeometry';
import type { Gpu, TextureMaker } from '../gpu/Gpu';
import { paintPixels } from '../gpu/patterns';
import { Texture } from '../gpu/Texture';
import { minuteMs } from '../player/timelineScale';
import fragment from './shaders/icons.frag.glsl?raw';
import vertex from './shaders/icons.vert.glsl?raw';
import snapshotFragment from './shaders/snapshot.frag.glsl?raw';
import strike from './shaders/strike.glsl?raw';
import { frameDurationMs } from './strikeFormats';
import { getWorldPx, verticesPerStrike, widen, type StrikeMeshes } from './StrikeMeshes';
import { getExtent, getShownShare, type StrikeScene } from './strikeScene';

const program = { name: 'lightnings-strikes', vertex: strike + vertex, fragment };
const snapshotProgram = { name: 'lightnings-strikes-screen', fragment: snapshotFragment };
/** From so many bolts on, one picture of them all is cheaper to move; it reaches so far beyond the view. */
const leastSnapshotBolts = 1000;
/**
 * Stays below the 110 pixels by which the meshes at least reach beyond the view; with a larger
 * rim, strikes near the snapshot's edge could be missing from it.
 */
const snapshotRimPx = 100;
const boltOutline = 'M7.5-25 1-2h7.6L-4.3 25-2.1 2h-7.5L-7.5-25z';
const atlas = { width: 128, height: 64, cellWidth: 50 };
/** On white clouds a bolt needs a stronger rim. */
const icons = {
  normal: { middle: 32, blur: 5, fills: 2 },
  satellite: { middle: 96, blur: 8, fills: 8 },
};

const createStrikeIconAtlas: TextureMaker = (gl) => {
  const pixels = paintPixels(atlas.width, atlas.height, (context) => {
    for (const { middle, blur, fills } of Object.values(icons)) {
      const bolt = new Path2D();
      bolt.addPath(new Path2D(boltOutline), { e: middle, f: atlas.height / 2 });
      Object.assign(context, { fillStyle: '#fff', shadowColor: '#00f', shadowBlur: blur });
      // Each fill casts the blurred shadow once more, and the layers add up: eight of them give
      // the satellite bolt its denser rim.
      for (let fill = 0; fill < fills; fill++) context.fill(bolt);
    }
  });
  const texture = new Texture(gl).upload(pixels);
  // WebGL 1 makes mipmaps only where both sides are powers of two, so 128 and 64 can't be changed
  // freely.
  gl.generateMipmap(gl.TEXTURE_2D);
  gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_MIN_FILTER, gl.LINEAR_MIPMAP_LINEAR);
  return texture;
};

/** Draws a bolt for each strike of the last minutes, the newest on top. */
export class StrikesRenderer {
  private formerReferenceTs: number | undefined;
  private former: { zoomEngine: number; boltCount: number } | undefined;
  private snapshot: { texture: Texture; view: View } | undefined;

  constructor(
    private readonly gpu: Gpu,
    private readonly meshes: StrikeMeshes,
  ) {}

  /** While the map is panned over very many bolts, they are drawn once and then only moved. */
  prerender(scene: StrikeScene, isMoving: boolean): void {
    const { view } = scene;
    const { gpu, former } = this;
    // The count comes from the last drawing of bolts, so the first call finds none and a pan
    // begins with one direct drawing. Another zoom ends the snapshot, since scaling it would scale
    // the bolts as well.
    const isPanned =
      isMoving && former?.zoomEngine === view.zoomEngine && former.boltCount >= leastSnapshotBolts;
    if (!isPanned) return this.destroy();
    if (this.snapshot && containsArea(this.snapshot.view, view)) return;
    const wide = { ...view, ...widen(view, snapshotRimPx / getWorldPx(view)) };
    // Keeps the density of the screen: a view 800 pixels wide on a buffer of 1600 gets a snapshot
    // of 1000 pixels, thus 2000 texels.
    const toPx = (length: number) =>
      Math.round((length * gpu.gl.drawingBufferWidth) / (view.right - view.left));
    const texture = this.snapshot?.texture ?? new Texture(gpu.gl);
    texture.resize({
      width: toPx(wide.right - wide.left),
      height: toPx(wide.bottom - wide.top),
      channels: 4,
    });
    gpu.setTarget(texture, 'over', [0, 0, 0, 0]);
    this.drawBolts({ ...scene, view: wide });
    this.snapshot = { texture, view: wide };
  }

  render(scene: StrikeScene): void {
    const { gpu, snapshot } = this;
    // Colours in the snapshot were already multiplied by their alpha when the bolts were blended
    // onto transparent ground; doing so again would darken their soft edges.
    gpu.setTarget(null, snapshot ? 'premultiplied' : 'over');
    if (!snapshot) return this.drawBolts(scene);
    gpu.draw(snapshotProgram, {
      u_tex_snapshot: snapshot.texture,
      u_transform: getUvTransform(scene.view, snapshot.view),
    });
  }

  destroy(): void {
    this.snapshot?.texture.destroy();
    this.snapshot = undefined;
  }

  private drawBolts({ view, looks, window, frames }: StrikeScene): void {
    const { gpu, meshes } = this;
    const { ageReferenceTs } = window;
    // The first drawing has no former time and takes its own. While a snapshot is merely moved
    // this does not run, so the former time stays that of the last drawn bolts.
    const formerTs = this.formerReferenceTs ?? ageReferenceTs;
    this.formerReferenceTs = ageReferenceTs;
    const visibilityMs = looks.visibilityMinutes * minuteMs;
    const { middle } = icons[store.get('blitzRenderMode')];
    // `u_cell` is the left edge and the width of the icon's cell as shares of the atlas: 7/128 and
    // 50/128 for the normal bolt, 71/128 and 50/128 for satellite.
    const shared = {
      u_transform: meshes.getTransform(view),
      u_extent: getExtent(view, looks.iconSize),
      u_visibility: visibilityMs / frameDurationMs,
      u_glow_share: looks.glowShare,
      u_cell: [(middle - atlas.cellWidth / 2) / atlas.width, atlas.cellWidth / atlas.width],
      u_tex_atlas: gpu.getTexture(createStrikeIconAtlas),
    };
    this.former = { zoomEngine: view.zoomEngine, boltCount: 0 };
    for (const frame of frames) {
      const ageMs = ageReferenceTs - frame.frameTs;
      // A frame's last strikes are up to five minutes younger than its start, so with 20 minutes
      // of visibility a frame counts until its start is 25 minutes old.
      const mesh = ageMs < visibilityMs + frameDurationMs && meshes.getMesh(frame);
      if (!mesh) continue;
      // Counts what the meshes hold, which includes strikes around the view and not just those in
      // it.
      this.former.boltCount += mesh.vertexCount / verticesPerStrike;
      const ofFrame = {
        u_end: getShownShare(frame, window),
        u_age: ageMs / frameDurationMs,
        u_former_age: (formerTs + 1 - frame.frameTs) / frameDurationMs,
      };
      gpu.draw(program, { ...shared, ...ofFrame }, mesh);
    }
  }
}

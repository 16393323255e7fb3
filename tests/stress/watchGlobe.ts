import type { Page } from 'playwright';
import type * as core from '../../core/index';

declare const K: typeof core;
declare global {
  /** What the open globe has drawn last. */
  var drawnGlobe: {
    /** The picture before and after the isolines. */
    bare: HTMLCanvasElement;
    lined: HTMLCanvasElement;
    /** The data that its particles follow, those on their way out first. */
    flows: string[];
    /** Nothing of another picture is left, and nothing of this one is missing. */
    isSettled: () => boolean;
  };
}

interface Overlay {
  globeLayerPrt?: object;
  prtFrame?: { tiles: Map<string, object>; source: { layer: { pars: { fullPath: string } } } };
}
interface Faders {
  instant: { alpha: number };
  slow: { alpha: number };
}
interface Scene {
  /** Two ways to draw the globe, with their shares in the picture. */
  whole: Faders;
  zoomed: Faders;
  isZoomed: boolean;
  visualizer?: { overlay: Overlay };
  visualizerOld?: object;
  markers: { isolines: { render: () => void } };
  draw: () => void;
  renderStage: (stage: { type: string; look?: string; overlay: Overlay }, alpha: number) => void;
}

/** Turns on the globe's isolines and particles, and notes them in each frame. Particles, names and borders would hide the colours: they stay unseen. */
export const watchGlobe = (page: Page): Promise<void> =>
  page.evaluate(() => {
    const { canvas } = getGlobe().renderer!.gl as { canvas: HTMLCanvasElement };
    const scene = getGlobe().scene as unknown as Scene;
    const { isolines } = scene.markers;
    const { control } = getGlobe();
    const [bare, lined] = [document.createElement('canvas'), document.createElement('canvas')];
    globalThis.drawnGlobe = {
      bare,
      lined,
      flows: [],
      isSettled() {
        const { overlay } = scene.visualizer ?? {};
        const [used, unused] = scene.isZoomed ? [scene.zoomed, scene.whole] : [scene.whole, scene.zoomed];
        const hasFaded = (['instant', 'slow'] as const).every(
          (pace) => used[pace].alpha === 1 && unused[pace].alpha === 0,
        );
        const hasParticles = !overlay?.globeLayerPrt || Boolean(overlay.prtFrame?.tiles.size);
        return !scene.visualizerOld && hasFaded && hasParticles;
      },
    };
    const keep = (copy: HTMLCanvasElement) => {
      Object.assign(copy, { width: canvas.width, height: canvas.height });
      copy.getContext('2d', { willReadFrequently: true })!.drawImage(canvas, 0, 0);
    };
    const { draw, renderStage } = scene;
    let drawnPose = '';
    scene.draw = () => {
      const pose = [control.tilt, control.rotation, control.scale].join();
      if (pose !== drawnPose) globalThis.movedAt = performance.now();
      drawnPose = pose;
      drawnGlobe.flows = [];
      draw.call(scene);
    };
    scene.renderStage = (stage, alpha) => {
      if (stage.type === 'labels' || stage.look === 'darkmap') return;
      if (stage.type !== 'particles') return renderStage.call(scene, stage, alpha);
      const { tiles, source } = stage.overlay.prtFrame ?? {};
      if (tiles?.size) drawnGlobe.flows.push(source!.layer.pars.fullPath);
    };
    const { render } = isolines;
    isolines.render = () => {
      keep(bare);
      render.call(isolines);
      keep(lined);
    };
    K.store.set('isolinesOn', true);
    K.store.set('particlesAnim', 'on');
  });

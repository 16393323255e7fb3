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
interface Scene {
  visualizer?: { overlay: Overlay };
  visualizerOld?: object;
  markers: { isolines: { render: () => void } };
  draw: () => void;
  renderStage: (stage: { type: string; overlay: Overlay }, alpha: number) => void;
}

/** Turns on the globe's isolines and particles, and notes them in each frame. The particles would hide the colours: they stay unseen. */
export const watchGlobe = (page: Page): Promise<void> =>
  page.evaluate(() => {
    const { canvas } = getGlobe().renderer!.gl as { canvas: HTMLCanvasElement };
    const scene = getGlobe().scene as unknown as Scene;
    const { isolines } = scene.markers;
    const [bare, lined] = [document.createElement('canvas'), document.createElement('canvas')];
    globalThis.drawnGlobe = {
      bare,
      lined,
      flows: [],
      isSettled() {
        const { overlay } = scene.visualizer ?? {};
        return !scene.visualizerOld && (!overlay?.globeLayerPrt || Boolean(overlay.prtFrame?.tiles.size));
      },
    };
    const keep = (copy: HTMLCanvasElement) => {
      Object.assign(copy, { width: canvas.width, height: canvas.height });
      copy.getContext('2d', { willReadFrequently: true })!.drawImage(canvas, 0, 0);
    };
    const { draw, renderStage } = scene;
    scene.draw = () => {
      drawnGlobe.flows = [];
      draw.call(scene);
    };
    scene.renderStage = (stage, alpha) => {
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

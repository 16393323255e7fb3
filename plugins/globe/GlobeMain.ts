import { broadcast, glUtils, map, StandIn, store } from '@kovraCore';
import { CanvasWrapper } from './control/CanvasWrapper';
import { GlobeControl } from './control/GlobeControl';
import { GlobeControlBridge, type GlobePoses } from './control/GlobeControlBridge';
import { GlobeFrameLoop } from './engine/GlobeFrameLoop';
import { GlobeRenderer } from './engine/GlobeRenderer';
import { GlobeScene } from './scene/GlobeScene';
import { OverlaySwitcher } from './weather/OverlaySwitcher';

const contextAttributes: WebGLContextAttributes = {
  alpha: false,
  antialias: false,
  depth: false,
  stencil: false,
  premultipliedAlpha: false,
  preserveDrawingBuffer: false,
};

/** One opening of the globe: makes its parts, ties them together, and ends them. */
export class GlobeMain {
  readonly control = new GlobeControl();
  renderer: GlobeRenderer | undefined;
  frameLoop: GlobeFrameLoop | undefined;
  scene: GlobeScene | undefined;
  private bridge: GlobeControlBridge | undefined;
  /** Run from the last to the first. */
  private readonly releases: (() => void)[] = [];

  /** Takes the flat map's place. When it fails, `close` frees what has been made. */
  open(container: HTMLElement, left?: GlobePoses): void {
    const { control } = this;
    const canvasWrapper = this.own(
      new CanvasWrapper(control, {
        onPrimaryAction: (point) => this.bridge?.onPrimaryAction(point),
        onResize: () => this.renderer?.requestFrame(),
        // It would stay black for good.
        onContextLost: () => broadcast.emit('globeClose'),
      }),
    );
    canvasWrapper.init(container);
    const renderer = (this.renderer = this.own(
      new GlobeRenderer(this.createContext(canvasWrapper.canvas), control),
    ));
    const standIn = new StandIn(renderer.requestFrame);
    const scene = (this.scene = this.own(new GlobeScene(renderer, container, standIn)));
    const bridge = this.own(new GlobeControlBridge(control, scene.markers));
    this.own(new OverlaySwitcher(renderer, standIn, (overlay) => scene.onGlobeOverlayLoaded(overlay))).init(
      left !== undefined,
    );
    bridge.init();
    this.bridge = bridge;

    // Isolines and storms answer this with their data, so their layers listen by now.
    broadcast.emit('globeOpened');
    // A map that still glides tells only at its end where it is, and beneath a globe not at all.
    map.map.stop();
    store.set('mapLibrary', 'globe');
    bridge.initLocation(left);
    const update = () => {
      scene.update();
      bridge.syncMapCoords(renderer.isMoving);
    };
    this.frameLoop = this.own(new GlobeFrameLoop(renderer, { update, draw: () => scene.draw() }));
    this.frameLoop.run();
  }

  close(): void {
    const handOver = this.bridge?.getHandOver();
    for (const release of this.releases.splice(0).reverse()) release();
    store.set('mapLibrary', 'tessera');
    handOver?.();
  }

  describePoses(): GlobePoses | undefined {
    return this.bridge?.describePoses();
  }

  private own<Part extends { release(): void }>(part: Part): Part {
    this.releases.push(() => part.release());
    return part;
  }

  private createContext(canvas: HTMLCanvasElement): glUtils.GlObj {
    const glo = new glUtils.GlObj(true, true);
    const gl = glo.create(canvas, contextAttributes, 'GlobeGlContext');
    if (!gl) throw new Error('The browser gives no WebGL context');
    this.releases.push(() => {
      glo.release();
      // A browser keeps few contexts, and takes away the oldest for a new one: that of the flat map.
      gl.getExtension('WEBGL_lose_context')?.loseContext();
    });
    return glo;
  }
}

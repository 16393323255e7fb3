import type { LayerIdent } from '../../catalogue/layers';
import type { RenderParams } from '../../foundation/events/busEvents';
import { askPatiently } from '../../foundation/network/askPatiently';
import { insist } from '../../foundation/network/insist';
import { offerNewStart } from '../../foundation/page/offerNewStart';
import type { LatLon } from '../../foundation/settings/StoreValues';
import { setTileLayerLoader } from '../map/tileLayerLoader';
import { createFullRenderingParams, type FullRenderingParams } from './renderUtils';
import { StandIn } from './StandIn';

/** The decoded red, green and blue value at a point, in the layer's units. */
export type PickerValues = [number, number, number];

type Answer = Promise<PickerValues | null | undefined>;

export type LatLonSampler = (
  point: LatLon,
  controller?: AbortController | null,
  params?: FullRenderingParams | null,
) => Answer;

/** Takes world pixels of the map's current zoom. */
export type PixelSampler = (
  x: number,
  y: number,
  controller?: AbortController | null,
  params?: FullRenderingParams | null,
) => Answer;

export interface Interpolator {
  createFun(callback: (byLatLon: LatLonSampler, byPixel: PixelSampler) => void): void;
}

/** What a plugin that draws a renderer's layers may offer. */
export interface RenderedDependency {
  onRenderStart?(params?: FullRenderingParams): unknown;
  onRenderEnd?(): unknown;
  paramsChanged?(params?: FullRenderingParams): unknown;
  redraw?(): unknown;
  interpolator?: Interpolator;
}

/** What the renderers and render control need of an entry of the plugin registry. */
export interface RegisteredPlugin {
  isOpen?: boolean;
  load(): Promise<unknown>;
  open(options?: { disableOpeningAnimation?: boolean }): unknown;
  close(options?: { disableClosingAnimation?: boolean }): unknown;
  plugin?: unknown;
  /** The mounted root of plugins that are one component. */
  componentApp?: unknown;
}

export type PluginRegistry = Readonly<Record<string, RegisteredPlugin | undefined>>;

let plugins: PluginRegistry = {};

/** The registry belongs to a higher layer, so it is handed in. */
export function setPluginRegistry(registry: PluginRegistry): void {
  plugins = registry;
}

export const getRegisteredPlugin = (ident: string): RegisteredPlugin | undefined => plugins[ident];

export interface RendererOptions {
  ident: string;
  /** The plugin that draws this renderer's layers. */
  dependency?: string;
  /** The plugin at the bottom of the screen, or `none`; without it another renderer decides. */
  userControl?: string;
  interpolator?: Interpolator;
  requiresFullRenderParams?: boolean;
}

/** Draws data layers of one kind, itself or through a plugin. */
export class Renderer {
  isOpen = false;
  readonly ident: string;
  readonly dependency: string | undefined;
  readonly userControl: string | undefined;
  readonly requiresFullRenderParams: boolean;
  interpolator: Interpolator | undefined;
  loadedDependency: RenderedDependency | undefined;
  private request = new AbortController();
  private requestCount = 0;
  private readonly standIn = new StandIn(() => {
    this.clear();
    this.setMissed(true);
  });
  /** Draws nothing: not yet, or because what is asked for can't be had. */
  private isCleared = true;
  /** The code of the dependency is gone, and the user does without it. */
  private isDeclined = false;
  private isOpening = false;

  constructor(options: RendererOptions) {
    this.ident = options.ident;
    this.dependency = options.dependency;
    this.userControl = options.userControl;
    this.interpolator = options.interpolator;
    this.requiresFullRenderParams = options.requiresFullRenderParams ?? false;
  }

  static hasProp(object: unknown, name: string): boolean {
    return typeof object === 'object' && object !== null && name in object;
  }

  /** Whether it draws, or would if it could. */
  get isWanted(): boolean {
    return this.isOpen || this.isOpening;
  }

  async open(layer: LayerIdent, params: RenderParams, timestamp: number): Promise<void> {
    this.isOpening = true;
    if (this.isDeclined) return;
    const signal = this.startRequest();
    const entry = this.dependency === undefined ? undefined : getRegisteredPlugin(this.dependency);
    const opening = this.openDependency(entry, signal);
    // Until then the map shows neither the layer nor its control.
    if (this.dependency !== undefined && this.dependency === this.userControl) this.setMissed(true);
    let full: FullRenderingParams | undefined;
    try {
      [full] = await Promise.all([this.createFullParams(layer, params, timestamp, signal), opening]);
      signal.throwIfAborted();
    } catch (error) {
      if (signal.aborted) return;
      // Nobody else would close the plugin of a renderer that did not open.
      entry?.close({ disableClosingAnimation: true });
      this.setMissed(false);
      throw error;
    }
    if (this.dependency !== undefined) {
      this.loadedDependency = (entry?.componentApp ?? entry?.plugin) as RenderedDependency | undefined;
      this.interpolator = this.loadedDependency?.interpolator ?? this.interpolator;
    }
    this.isCleared = true;
    this.isOpen = true;
    this.show(full);
  }

  /** Also calls off what is still opening. `_nextRenderers` are the idents of those that draw from now on. */
  close(_nextRenderers: readonly string[] = []): void {
    const wasDrawing = this.isOpen && !this.isCleared;
    this.isOpen = this.isOpening = this.isDeclined = false;
    this.startRequest();
    this.standIn.release();
    this.setMissed(false);
    if (this.dependency === undefined) return;
    if (wasDrawing) this.onclose();
    getRegisteredPlugin(this.dependency)?.close({ disableClosingAnimation: true });
  }

  /** Draws the layer as soon as its data are known, unless a newer request has overtaken this one. */
  async paramsChanged(layer: LayerIdent, params: RenderParams, timestamp: number): Promise<void> {
    const signal = this.startRequest();
    try {
      const full = await this.createFullParams(layer, params, timestamp, signal);
      if (!signal.aborted) this.show(full);
    } catch (error) {
      if (!signal.aborted) throw error;
    }
  }

  redraw(): void {
    this.loadedDependency?.redraw?.();
  }

  onopen(params?: FullRenderingParams): void {
    this.loadedDependency?.onRenderStart?.(params);
  }

  onclose(): void {
    this.loadedDependency?.onRenderEnd?.();
  }

  /** Other data than before, while it is open. */
  protected onchange(params?: FullRenderingParams): void {
    if (params) this.loadedDependency?.paramsChanged?.(params);
    else this.loadedDependency?.paramsChanged?.();
  }

  /** Takes away what belongs to another layer or time than is asked for. */
  protected onclear(): void {
    this.onclose();
  }

  /** On a bad line its code may get lost: then it is asked for until it comes, or nobody wants it any more. */
  private async openDependency(entry: RegisteredPlugin | undefined, signal: AbortSignal): Promise<void> {
    try {
      await entry?.open();
    } catch (error) {
      const outcome = await insist(
        async () => entry?.load(),
        () => !signal.aborted,
      );
      if (outcome === 'loaded') await entry?.open();
      if (outcome !== 'gone') return;
      void offerNewStart().then((isDeclined) => {
        if (!signal.aborted) this.isDeclined = isDeclined;
      });
      throw error;
    }
  }

  /** Overtakes the request before it. The signal tells when this one is overtaken in its turn, or the renderer closed. */
  private startRequest(): AbortSignal {
    this.request.abort();
    this.request = new AbortController();
    this.standIn.want(String(++this.requestCount));
    return this.request.signal;
  }

  private show(full: FullRenderingParams | undefined): void {
    this.standIn.show(String(this.requestCount));
    this.setMissed(false);
    const isNew = this.isCleared;
    this.isCleared = false;
    if (isNew) this.onopen(full);
    else this.onchange(full);
  }

  private clear(): void {
    if (!this.isOpen || this.isCleared) return;
    this.isCleared = true;
    this.onclear();
  }

  /** Asks for as long as the layer is wanted. One that can't be had takes the former one with it. */
  private async createFullParams(
    layer: LayerIdent,
    params: RenderParams,
    timestamp: number,
    signal: AbortSignal,
  ): Promise<FullRenderingParams | undefined> {
    if (!this.requiresFullRenderParams) return undefined;
    const ask = async () => {
      try {
        return await createFullRenderingParams(layer, params, timestamp);
      } catch (error) {
        if (!signal.aborted) this.setMissed(true);
        throw error;
      }
    };
    try {
      const full = await askPatiently(ask, signal);
      // What a closed renderer has shown before tells nothing of the picture that is there now.
      return { ...full, askedAt: this.isOpen ? this.standIn.outdatedAt : undefined };
    } catch (error) {
      if (!signal.aborted) {
        this.clear();
        this.standIn.show(String(this.requestCount));
        this.setMissed(false);
      }
      throw error;
    }
  }

  /** The map shows that it loads while data about the layer stay away. */
  private setMissed(isMissed: boolean): void {
    setTileLayerLoader(`${this.ident} renderer`, isMissed);
  }
}

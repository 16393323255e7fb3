import type { LayerIdent } from '../../catalogue/layers';
import type { RenderParams } from '../../foundation/events/busEvents';
import type { LatLon } from '../../foundation/settings/StoreValues';
import { createFullRenderingParams, type FullRenderingParams } from './renderUtils';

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
  private latestRequest = 0;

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

  async open(layer: LayerIdent, params: RenderParams, timestamp: number): Promise<void> {
    const isLatest = this.startRequest();
    const entry = this.dependency === undefined ? undefined : getRegisteredPlugin(this.dependency);
    const opening = (async () => entry?.open())();
    let full: FullRenderingParams | undefined;
    try {
      [full] = await Promise.all([this.createFullParams(layer, params, timestamp), opening]);
    } catch (error) {
      // Nobody else would close the plugin of a renderer that did not open.
      await opening.catch(() => undefined);
      if (isLatest()) entry?.close({ disableClosingAnimation: true });
      throw error;
    }
    if (!isLatest()) return;
    if (this.dependency !== undefined) {
      this.loadedDependency = (entry?.componentApp ?? entry?.plugin) as RenderedDependency | undefined;
      this.interpolator = this.loadedDependency?.interpolator ?? this.interpolator;
    }
    this.onopen(full);
    this.isOpen = true;
  }

  /** `_nextRenderers` are the idents of those that draw from now on. */
  close(_nextRenderers: readonly string[] = []): void {
    this.isOpen = false;
    this.startRequest();
    if (this.dependency === undefined) return;
    this.onclose();
    getRegisteredPlugin(this.dependency)?.close({ disableClosingAnimation: true });
  }

  async paramsChanged(layer: LayerIdent, params: RenderParams, timestamp: number): Promise<void> {
    if (!this.loadedDependency?.paramsChanged) return;
    const isLatest = this.startRequest();
    const full = await this.createFullParams(layer, params, timestamp);
    if (!isLatest()) return;
    if (full) this.loadedDependency.paramsChanged(full);
    else this.loadedDependency.paramsChanged();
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

  /** The answer tells whether neither a newer request nor the renderer's end has overtaken this one. */
  protected startRequest(): () => boolean {
    const request = ++this.latestRequest;
    return () => request === this.latestRequest;
  }

  protected async createFullParams(
    layer: LayerIdent,
    params: RenderParams,
    timestamp: number,
  ): Promise<FullRenderingParams | undefined> {
    return this.requiresFullRenderParams ? createFullRenderingParams(layer, params, timestamp) : undefined;
  }
}

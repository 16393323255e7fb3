import { logError } from '../../foundation/network/errors';
import { constructComponent, mountComponent, type MountedComponent } from './mountComponent';
import { applyOptions } from './Plugin';
import type { OpenParams } from '../pluginModules';
import { WindowPlugin, type WindowPluginOptions } from './WindowPlugin';

/** Widths in pixels between which the user may draw a side pane. */
export interface Resizable {
  min: number;
  max: number;
  initialWidth: number;
}

export interface ComponentPluginOptions extends WindowPluginOptions {
  resizable?: Resizable;
}

/** What every root component gets. */
export interface PluginProps {
  pluginRootElement: HTMLElement;
  resizable?: Resizable & { pluginIdent: string };
}

type Hook = (params?: never) => unknown;

/** A plugin whose window holds one component. */
export class ComponentPlugin extends WindowPlugin {
  /** The mounted root component's exports. */
  componentApp: Record<string, unknown> | null = null;
  resizable: Resizable | undefined;
  private mounted: MountedComponent | undefined;

  constructor(options: ComponentPluginOptions) {
    super(options);
    applyOptions(this, { resizable: options.resizable });
  }

  override mount(): void {
    this.mountCss();
    this.window!.mount();
    const node = this.node!;
    const component = this.plugin?.default;
    if (component) {
      const props: PluginProps = {
        pluginRootElement: node,
        resizable: this.resizable && { ...this.resizable, pluginIdent: this.ident },
      };
      const anchor = node.querySelector('.closing-x') ?? undefined;
      const create = this.location ? constructComponent : mountComponent;
      this.mounted = create(component, { target: node, anchor, props });
      this.componentApp = this.mounted.instance;
    }
    this.isMounted = true;
    this.onmounted();
  }

  override unmount(): void {
    try {
      this.mounted?.destroy();
    } catch (error) {
      // Else it would stay half there, and keep what takes its place from opening.
      logError('ComponentPlugin', `Failed to end ${this.ident} plugin`, error);
    }
    this.mounted = undefined;
    this.componentApp = null;
    super.unmount();
  }

  override onopen(params?: OpenParams): void {
    this.displayURLAndTitle(params);
    this.callOnopen(this.hook('onopen'), params);
  }

  override getReturnParams(): OpenParams | null | undefined {
    const hook = this.hook('getReturnParams');
    return hook ? (hook() as OpenParams | null) : super.getReturnParams();
  }

  override paramsChanged(params?: unknown): void {
    this.hook('paramsChanged')?.(params as never);
  }

  override onRenderStart(params?: unknown): void {
    this.hook('onRenderStart')?.(params as never);
  }

  protected override get hasContent(): boolean {
    return Boolean(this.plugin?.default);
  }

  private hook(name: string): Hook | undefined {
    const hook = this.componentApp?.[name];
    return typeof hook === 'function' ? (hook.bind(this.componentApp) as Hook) : undefined;
  }
}

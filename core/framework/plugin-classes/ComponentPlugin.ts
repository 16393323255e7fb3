import { logError } from '../../foundation/network/errors';
import { applyOptions } from './Plugin';
import type { ComponentClass, ComponentTarget, OpenParams, PluginModule } from '../pluginModules';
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

export interface MountedComponent {
  /** What the component exports: its hooks. */
  instance: Record<string, unknown>;
  destroy: () => void;
}

export type RootComponent = NonNullable<PluginModule['default']>;

/** For a plugin from outside: its component brings a runtime of its own, and is constructed as a class. */
function constructComponent(component: RootComponent, options: ComponentTarget): MountedComponent {
  const instance = new (component as ComponentClass)(options);
  return { instance: instance as never, destroy: () => instance.$destroy() };
}

type Hook = (params?: never) => unknown;

/** A plugin whose window holds one component. */
export class ComponentPlugin extends WindowPlugin {
  /** The mounted root component's exports. */
  componentApp: Record<string, unknown> | null = null;
  resizable: Resizable | undefined;
  private mounted: MountedComponent | undefined;
  private createComponent = constructComponent;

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
      this.mounted = this.createComponent(component, { target: node, anchor, props });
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

  protected override async importModule(): Promise<PluginModule> {
    const module = await super.importModule();
    // The screens' own code has brought it along. The core does without, and so does the map's first picture.
    if (!this.location) this.createComponent = (await import('./mountComponent')).mountComponent;
    return module;
  }

  protected override get hasContent(): boolean {
    return Boolean(this.plugin?.default);
  }

  private hook(name: string): Hook | undefined {
    const hook = this.componentApp?.[name];
    return typeof hook === 'function' ? (hook.bind(this.componentApp) as Hook) : undefined;
  }
}

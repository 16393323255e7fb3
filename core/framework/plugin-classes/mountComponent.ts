import { flushSync, mount, unmount, type Component } from 'svelte';
import type { ComponentClass, ComponentTarget, PluginModule } from '../pluginModules';

export interface MountedComponent {
  /** What the component exports: its hooks. */
  instance: Record<string, unknown>;
  destroy: () => void;
}

type RootComponent = NonNullable<PluginModule['default']>;

/** For a plugin from outside: its component brings a runtime of its own, and is constructed as a class. */
export function constructComponent(component: RootComponent, options: ComponentTarget): MountedComponent {
  const instance = new (component as ComponentClass)(options);
  return { instance: instance as never, destroy: () => instance.$destroy() };
}

/** For a component of this build. */
export function mountComponent(component: RootComponent, options: ComponentTarget): MountedComponent {
  const instance = mount(component as Component, options) as Record<string, unknown>;
  // The component's `onMount` has run before its `onopen` is called.
  flushSync();
  return { instance, destroy: () => void unmount(instance) };
}

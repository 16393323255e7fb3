import { flushSync, mount, unmount, type Component } from 'svelte';
import type { ComponentClass, ComponentTarget, PluginModule } from '../pluginModules';

export interface MountedComponent {
  /** What the component exports: its hooks. */
  instance: Record<string, unknown>;
  destroy: () => void;
}

const isClass = (component: unknown): component is ComponentClass =>
  typeof component === 'function' && typeof component.prototype?.$destroy === 'function';

/** Mounts a component of this build, or one of a plugin from outside that brings its own runtime. */
export function mountComponent(
  component: NonNullable<PluginModule['default']>,
  options: ComponentTarget,
): MountedComponent {
  if (isClass(component)) {
    const instance = new component(options);
    return { instance: instance as never, destroy: () => instance.$destroy() };
  }
  const instance = mount(component as Component, options) as Record<string, unknown>;
  // The component's `onMount` has run before its `onopen` is called.
  flushSync();
  return { instance, destroy: () => void unmount(instance) };
}

import { flushSync, mount, unmount, type Component } from 'svelte';
import { createSubscriber } from 'svelte/reactivity';
import { setFollowers } from '../../foundation/page/createFollower';
import type { ComponentTarget } from '../pluginModules';
import type { MountedComponent, RootComponent } from './ComponentPlugin';

setFollowers(createSubscriber);

/** For a component of this build. */
export function mountComponent(component: RootComponent, options: ComponentTarget): MountedComponent {
  const instance = mount(component as Component, options) as Record<string, unknown>;
  // The component's `onMount` has run before its `onopen` is called.
  flushSync();
  return { instance, destroy: () => void unmount(instance) };
}

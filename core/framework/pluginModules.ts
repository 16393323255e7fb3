import type { Component } from 'svelte';
import type { PluginName } from '../foundation/events/pluginNames';
import { leavePoorLineToWeather } from '../render/map/firstWeather';
import { startScreens } from './startScreens';

export type OpenParams = Record<string, unknown>;

/** What a plugin's `index.ts` may export; its class in the registry decides what is read. */
export interface PluginModule {
  /** The root component: a Svelte component, or a class made with target, anchor and props. */
  default?: Component<never> | ComponentClass;
  /** Styles of the whole page, there while the plugin is in the page. */
  __css?: string;
  /** Once, when the code has come; only of this build's plugins. */
  onload?: () => unknown;
  /** After each mount, with the elements that carry `data-ref`. */
  onmount?: (element: HTMLElement, refs: Record<string, HTMLElement>) => void;
  /** At every open, also when the plugin is open already. */
  onopen?: (params?: never) => void;
  /** What opens it again as the user leaves it, for plugins without a component, which say so themselves. */
  getReturnParams?: () => OpenParams | undefined;
  ondestroy?: () => void;
  /** For plugins that draw a renderer's layers. */
  onRenderStart?: (params?: never) => unknown;
  onRenderEnd?: () => unknown;
  paramsChanged?: (params?: never) => unknown;
  redraw?: () => unknown;
  interpolator?: unknown;
}

export interface ComponentTarget {
  target: HTMLElement;
  anchor?: Element;
  props: object;
}

/** The component contract of plugins from outside, which bring their own runtime. */
export type ComponentClass = new (options: ComponentTarget) => { $destroy: () => void };

const folders = import.meta.glob<PluginModule>('../../plugins/*/index.ts');

/** The first weather shows without them. */
const lessUrgent: readonly string[] = [...startScreens, 'gl-particles'] satisfies PluginName[];

let earliestImport: Promise<unknown> = Promise.resolve();

/** Lets something else have processor and network before the code of the screens that are opened now. */
export function delayImports(until: Promise<unknown>): void {
  earliestImport = until;
}

export async function importBuiltInModule(ident: string): Promise<PluginModule> {
  await earliestImport;
  if (lessUrgent.includes(ident)) await leavePoorLineToWeather();
  const load = folders[`../../plugins/${ident}/index.ts`];
  if (!load) throw new Error(`plugins: "${ident}" has no folder; add plugins/${ident}/index.ts`);
  return load();
}

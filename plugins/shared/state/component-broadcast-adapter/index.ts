import { broadcast, plugins, type Pane, type PluginName } from '@kovraCore';
import { readable, type Readable } from 'svelte/store';

function followPlugins(isTrue: () => boolean): Readable<boolean> {
  return readable(isTrue(), (set) => {
    const update = () => set(isTrue());
    update();
    const opened = broadcast.on('pluginOpened', update);
    const closed = broadcast.on('pluginClosed', update);
    return () => {
      broadcast.off(opened);
      broadcast.off(closed);
    };
  });
}

/** True while the plugin is open. */
export const pluginOpenStore = (ident: PluginName): Readable<boolean> =>
  followPlugins(() => plugins[ident]?.isOpen ?? false);

/** True while any plugin is open in one of the panes. */
export const panesOpenStore = (...panes: Pane[]): Readable<boolean> =>
  followPlugins(() =>
    Object.values(plugins).some((entry) => entry?.isOpen && entry.pane && panes.includes(entry.pane)),
  );

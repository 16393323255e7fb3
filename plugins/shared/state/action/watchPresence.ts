import { plugins, type PluginIdent } from '@kovraCore';
import { onDestroy } from 'svelte';

/**
 * For the component that is being created, in the named screen: tells whether the user is still there. An answer that comes
 * after they have gone on must not take them anywhere.
 */
export function watchPresence(ident: PluginIdent): () => boolean {
  let isMounted = true;
  onDestroy(() => (isMounted = false));
  return () => isMounted && plugins[ident].isOpen;
}

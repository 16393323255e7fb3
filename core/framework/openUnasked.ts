import { broadcast } from '../foundation/events/broadcast';
import { insist } from '../foundation/network/insist';
import type { WindowPlugin } from './plugin-classes/WindowPlugin';
import { plugins, type PluginIdent } from './plugins';

const latest = new Map<PluginIdent, () => void>();

/**
 * Opens what nobody has tapped, and so nobody would ask for again: its code is asked for until it comes, unless the plugin
 * is closed meanwhile, or the code is gone with a former build. `open` makes the request, and makes it anew once late code
 * has come. Yields whether it was in time.
 */
export async function openUnasked(
  ident: PluginIdent,
  open = () => broadcast.emit('rqstOpen', ident),
  isWanted = () => true,
): Promise<boolean> {
  const entry = plugins[ident] as WindowPlugin;
  latest.set(ident, open);
  open();
  const outcome = await insist(
    () => entry.load(),
    () => latest.get(ident) === open && !entry.closingRequested && isWanted(),
  );
  const isInTime = entry.isOpenOrOpening;
  if (outcome === 'loaded' && !isInTime) open();
  return isInTime;
}

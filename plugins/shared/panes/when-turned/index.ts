import { map, plugins, utils, type PluginIdent } from '@kovraCore';

/**
 * Runs whenever a phone is turned, which changes the room above a pane, until the function that it yields is called. A
 * pane that is moving out leaves the map to the next one.
 * A keyboard changes the height alone: the map stays where the user has moved it.
 */
export function whenTurned(ident: PluginIdent, run: () => void): () => void {
  let { width } = utils.readWindowSize();
  const check = () => {
    if (utils.readWindowSize().width === width) return;
    width = utils.readWindowSize().width;
    if (plugins[ident].isOpen) run();
  };
  map.map.on('resize', check);
  return () => map.map.off('resize', check);
}

import { map } from '@kovraCore';

/**
 * Runs whenever a phone is turned, which changes the room above a pane, until the function that it yields is called.
 * A keyboard changes the height alone: the map stays where the user has moved it.
 */
export function whenTurned(run: () => void): () => void {
  let width = window.innerWidth;
  const check = () => {
    if (window.innerWidth === width) return;
    width = window.innerWidth;
    run();
  };
  map.map.on('resize', check);
  return () => map.map.off('resize', check);
}

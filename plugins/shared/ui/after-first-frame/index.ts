import { utils } from '@kovraCore';
import { onMount } from 'svelte';

/**
 * Runs once the component that is being created has been painted, and the window that holds it moves in, unless it is
 * gone by then.
 */
export function afterFirstFrame(run: () => void): void {
  onMount(() => {
    let isThere = true;
    void utils
      .painted()
      .then(utils.untilWindowMoves)
      .then(() => isThere && run());
    return () => (isThere = false);
  });
}

import { onMount } from 'svelte';

/** Runs once the component that is being created has been painted, unless it is gone by then. */
export function afterFirstFrame(run: () => void): void {
  onMount(() => {
    let timer: ReturnType<typeof setTimeout>;
    const frame = requestAnimationFrame(() => (timer = setTimeout(run)));
    return () => {
      cancelAnimationFrame(frame);
      clearTimeout(timer);
    };
  });
}

import { createSubscriber } from 'svelte/reactivity';

let size: { width: number; height: number } | undefined;
let tellReaders = () => {};
const follow = createSubscriber((update) => {
  tellReaders = update;
});

function forget(): void {
  size = undefined;
  tellReaders();
}

function read() {
  follow();
  return (size ??= { width: innerWidth, height: innerHeight });
}

/**
 * The page's size in CSS pixels; components that read it follow it. A phone's browser lays the whole page out before it
 * tells `innerWidth` or `innerHeight`, and would do so in the midst of a screen's opening.
 */
export const windowSize = {
  get width(): number {
    return read().width;
  },
  get height(): number {
    return read().height;
  },
};

// Whoever listens for these events, too, reads the new size.
for (const event of ['resize', 'orientationchange'])
  globalThis.addEventListener?.(event, forget, { capture: true });

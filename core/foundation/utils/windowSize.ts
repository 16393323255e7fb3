import { createFollower } from '../page/createFollower';

let size: { width: number; height: number } | undefined;
let tellReaders = () => {};
const follow = createFollower((update) => {
  tellReaders = update;
});

function forget(): void {
  size = undefined;
  tellReaders();
}

/**
 * The page's size in CSS pixels. A phone's browser lays the whole page out before it tells `innerWidth` or
 * `innerHeight`, and would do so in the midst of a screen's opening.
 */
export const readWindowSize = (): { width: number; height: number } =>
  (size ??= { width: innerWidth, height: innerHeight });

/** The same for a component that is to follow each change. */
export const windowSize = {
  get width(): number {
    follow();
    return readWindowSize().width;
  },
  get height(): number {
    follow();
    return readWindowSize().height;
  },
};

// Whoever listens for these events, too, reads the new size.
for (const event of ['resize', 'orientationchange'])
  globalThis.addEventListener?.(event, forget, { capture: true });

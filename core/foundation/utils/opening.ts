/** Whether the user has just touched the page, and waits for it. The start and links wait for the weather instead. */
export const isAfterTap = (): boolean => navigator.userActivation?.isActive ?? false;

/** Until the screen shows what has been changed; a page in the background, which is not painted, does not wait. */
export function painted(): Promise<void> {
  return new Promise((done) => {
    if (document.hidden) return done();
    const listeners = new AbortController();
    const end = () => {
      listeners.abort();
      done();
    };
    document.addEventListener('visibilitychange', end, listeners);
    requestAnimationFrame(() => setTimeout(end));
  });
}

let moving: Promise<unknown> | undefined;

/** Lets a window that a tap opens move in before it is filled, which may take a slow phone a second. */
export function fillAfter(motion: Promise<unknown>): void {
  moving = motion;
  void motion.then(() => {
    if (moving === motion) moving = undefined;
  });
}

/** Answers that are known already, and content that is built late, wait for this. */
export const untilWindowMoves = (): Promise<unknown> | undefined => moving;

/** For what lies beside or beneath a window that a tap opens, such as the map: at once if none is about to move in. */
export function onceWindowMoves(run: () => void): void {
  // A component is made just before its window opens.
  queueMicrotask(() => {
    if (moving) void moving.then(run);
    else run();
  });
}

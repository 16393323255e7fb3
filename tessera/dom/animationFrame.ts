/**
 * Runs a callback with its context before the next repaint, or cancels it.
 */
export function requestFrame(callback: () => void, context?: unknown): number {
  return requestAnimationFrame(() => callback.call(context));
}

export function cancelFrame(id: number | null | undefined): void {
  if (id) cancelAnimationFrame(id);
}

/**
 * Counts textures and their memory in one shared state and writes the totals into the page.
 * Callers pass differences, not totals. An element is found if it carries both classes or lies
 * inside `.texture-count`.
 */
const findElement = (name: string) =>
  document.querySelector<HTMLElement>(`.texture-count.${name}, .texture-count .${name}`);

/** What a debugging display on the page shows of the textures; absent elements are left alone. */
export const textureReadOut = {
  countElement: null as HTMLElement | null,
  memoryElement: null as HTMLElement | null,
  numTextures: 0,
  memoryUsage: 0,
  setup: false,
};

/**
 * Forgets the elements too, so the next change searches the page again.
 */
export function resetTextureReadOut(): void {
  Object.assign(textureReadOut, {
    countElement: null,
    memoryElement: null,
    numTextures: 0,
    memoryUsage: 0,
    setup: false,
  });
}

export function changeTextureReadOut(textures: number, bytes: number): void {
  const state = textureReadOut;
  // Searches once; an element absent now is not looked for again before a reset.
  if (!state.setup) {
    state.countElement = findElement('textures');
    state.memoryElement = findElement('texture-memory');
    state.setup = true;
  }
  state.numTextures = Math.max(0, state.numTextures + textures);
  state.memoryUsage = Math.max(0, state.memoryUsage + bytes);
  if (state.countElement) state.countElement.textContent = String(state.numTextures);
  if (state.memoryElement) {
    // For example, 1572864 bytes show as "1.5MB".
    state.memoryElement.textContent = `${(state.memoryUsage / 1024 / 1024).toFixed(1)}MB`;
  }
}

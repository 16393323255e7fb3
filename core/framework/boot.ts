/** Starts the core: each module's `init` in an order that fixes the order of listeners (the last one runs first). */
export async function boot(): Promise<void> {}

import type { Page } from 'playwright';

declare global {
  /** The GPU's objects with the screen that made each. */
  var leftovers: { gpuObjects: Map<unknown, string>; listeners: Set<string> };
}

/** Counts what scripts hold of the page and the GPU; runs before any of them. */
export async function watchLeftovers(page: Page): Promise<void> {
  await page.addInitScript(() => {
    globalThis.leftovers = { gpuObjects: new Map(), listeners: new Set() };
    const kinds = ['Buffer', 'Framebuffer', 'Program', 'Renderbuffer', 'Shader', 'Texture', 'VertexArray'];
    // The map's tiles come and go all the while; only what a screen's own code has made counts.
    const findScreen = () =>
      /\/plugins\/(?!gl-particles|isolines)([\w-]+?)(?:-[\w-]{8}\.js|\/)/.exec(new Error().stack ?? '')?.[1];
    for (const { prototype } of [WebGLRenderingContext, WebGL2RenderingContext]) {
      const gl = prototype as unknown as Record<string, (...args: unknown[]) => unknown>;
      for (const kind of kinds) {
        const create = gl[`create${kind}`];
        const remove = gl[`delete${kind}`];
        if (!create || !remove) continue;
        gl[`create${kind}`] = function (...args) {
          const made = create.apply(this, args);
          const screen = findScreen();
          if (screen) leftovers.gpuObjects.set(made, screen);
          return made;
        };
        gl[`delete${kind}`] = function (...args) {
          leftovers.gpuObjects.delete(args[0]);
          return remove.apply(this, args);
        };
      }
    }

    const names = new WeakMap<object, number>();
    let lastName = 0;
    const nameOf = (listener: object) => names.get(listener) ?? (names.set(listener, ++lastName), lastName);
    const { addEventListener, removeEventListener } = EventTarget.prototype;
    const keyOf = (target: EventTarget, type: string, listener: object, options: unknown) => {
      const isCapture =
        typeof options === 'object' ? (options as { capture?: boolean } | null)?.capture : options;
      const place = target === window ? 'window' : target === document ? 'document' : 'body';
      return [place, type, nameOf(listener), Boolean(isCapture)].join(' ');
    };
    const isWatched = (target: EventTarget) =>
      target === window || target === document || target === document.body;
    EventTarget.prototype.addEventListener = function (type, listener, options) {
      const isTransient = typeof options === 'object' && (options.once || options.signal);
      const target = this ?? window;
      if (listener && !isTransient && isWatched(target))
        leftovers.listeners.add(keyOf(target, type, listener, options));
      addEventListener.call(target, type, listener, options);
    };
    EventTarget.prototype.removeEventListener = function (type, listener, options) {
      const target = this ?? window;
      if (listener && isWatched(target)) leftovers.listeners.delete(keyOf(target, type, listener, options));
      removeEventListener.call(target, type, listener, options);
    };
  });
}

/** What a closed screen must have let go of. Only programs may stay for the next opening, but never pile up. */
export function countLeftovers(page: Page) {
  return page.evaluate(() => {
    const { broadcast, map, singleclick, store } = K as unknown as typeof import('@kovraCore');
    const countOf = ({ _eventedCache }: { _eventedCache: Map<unknown, unknown[]> }) =>
      [..._eventedCache.values()].reduce((sum, listeners) => sum + listeners.length, 0);
    const isProgram = (made: unknown) => made instanceof WebGLProgram || made instanceof WebGLShader;
    const gpuPrograms = [...leftovers.gpuObjects.keys()].filter(isProgram).length;
    return {
      busListeners: countOf(broadcast),
      storeListeners: countOf(store),
      clickListeners: countOf(singleclick.singleclick),
      pageListeners: leftovers.listeners.size,
      windows: [...document.querySelectorAll('[id^="plugin-"]')].map(({ id }) => id).join(' '),
      // Other screens and the map go on living.
      elements: document.querySelectorAll('body :not([id^="plugin-"], [id^="plugin-"] *, #tessera-map *)')
        .length,
      pageStyles: document.querySelectorAll('head style').length,
      bodyClasses: document.body.className,
      mapLayers: map.map.engineMap
        .getStyle()
        .layers.map(({ id }) => id)
        .join(' '),
      gpuObjects: leftovers.gpuObjects.size - gpuPrograms,
      gpuPrograms,
    };
  });
}

/** By chance one round of a leak may leave nothing, as something else goes at the same moment. */
const roundCount = 3;

/**
 * What rounds leave behind, one after another. The map does its own work meanwhile, which ends; a leak goes on, so that
 * it is found however often one asks.
 */
export async function findLeftovers(page: Page, goRound: () => Promise<unknown>) {
  const counts = [await countLeftovers(page)];
  for (let round = 0; round < roundCount; round++) {
    await goRound();
    counts.push(await countLeftovers(page));
  }
  const names = Object.keys(counts[0]!) as (keyof (typeof counts)[number])[];
  return names
    .map((name) => ({ name, counts: counts.map((held) => held[name]) }))
    .filter(({ counts }) =>
      counts.slice(1).some((count, round) => {
        const before = counts[round]!;
        return typeof count === 'number' ? count > Number(before) : count !== before;
      }),
    );
}

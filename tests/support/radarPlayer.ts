import type { Page } from 'playwright';

type Core = typeof import('@kovraCore');

/** Before the page is there: strikes would cover echoes, and keep the map drawing. */
export const withoutLightning = (page: Page) =>
  page.addInitScript(() => localStorage.setItem('settings_blitzOn', 'false'));

/** Before the page is there: a device that has WebGL 1 only, and that without instanced drawing. */
export const withWebGl1 = (page: Page) =>
  page.addInitScript(() => {
    const { getContext } = HTMLCanvasElement.prototype;
    HTMLCanvasElement.prototype.getContext = function (
      this: HTMLCanvasElement,
      kind: string,
      options: unknown,
    ) {
      return kind === 'webgl2' ? null : getContext.call(this, kind, options);
    } as typeof getContext;
    const { getExtension } = WebGLRenderingContext.prototype;
    WebGLRenderingContext.prototype.getExtension = function (this: WebGLRenderingContext, name: string) {
      return name === 'ANGLE_instanced_arrays' ? null : Reflect.apply(getExtension, this, [name]);
    } as typeof getExtension;
  });

/** Waits until the player has drawn its time, and nothing loads. */
export async function waitForPicture(page: Page): Promise<void> {
  await page.waitForFunction(() => {
    if (!globalThis.K || !('store' in K)) return false;
    const { store } = K as unknown as Core;
    return (
      store.get('lastRenderedTimestamp') === store.get('radsatTimestamp') &&
      !document.querySelector('.big-loader')
    );
  });
}

export const readPlayer = (page: Page) =>
  page.evaluate(() => {
    const { store } = K as unknown as Core;
    const { refTimeTs } = (store.get('radarCalendar') ?? {}) as { refTimeTs?: number };
    return { ts: store.get('radsatTimestamp'), appTs: store.get('timestamp'), refTimeTs };
  });

/** The colours of the next frame of the map at some places. */
export const readMapPixels = (page: Page, places: { lat: number; lon: number }[]) =>
  page.evaluate(async (all) => {
    const { engineMap } = (K as unknown as Core).map.map;
    const canvas = engineMap.getCanvas();
    const gl = canvas.getContext('webgl2') ?? canvas.getContext('webgl')!;
    const read = ({ lat, lon }: (typeof all)[number]) => {
      const turns = Math.round((engineMap.getCenter().lng - lon) / 360);
      const { x, y } = engineMap.project([lon + 360 * turns, lat]).mult(engineMap.getPixelRatio());
      const pixel = new Uint8Array(4);
      gl.readPixels(x, canvas.height - y, 1, 1, gl.RGBA, gl.UNSIGNED_BYTE, pixel);
      return [...pixel];
    };
    engineMap.triggerRepaint();
    return new Promise<number[][]>((done) => engineMap.once('render', () => done(all.map(read))));
  }, places);

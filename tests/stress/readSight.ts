import type { Page } from 'playwright';
import type * as core from '../../core/index';

declare const K: typeof core;

type Color = [red: number, green: number, blue: number];

/** What a user can tell one page from another by. */
export interface Sight {
  /** The mean colour of each cell of the map; null where something lies over it. */
  colors: (Color | null)[];
  /** By screen; of those on the map, under "map", only the towns with their temperatures. */
  texts: Record<string, string[]>;
  /** What the map is to show. While its times can't be had, a choice changes nothing yet. */
  choice: string;
}

/** The browser forgets what WebGL has drawn once it is on the screen; runs before any script. */
export const keepDrawings = (page: Page): Promise<unknown> =>
  page.addInitScript(() => {
    const { getContext } = HTMLCanvasElement.prototype;
    HTMLCanvasElement.prototype.getContext = function (
      this: HTMLCanvasElement,
      kind: string,
      options?: object,
    ) {
      return getContext.call(this, kind, { ...options, preserveDrawingBuffer: true });
    } as typeof getContext;
  });

export const readSight = (page: Page): Promise<Sight> =>
  page.evaluate(() => {
    const cellPixels = 32;
    const map = document.querySelector('#map-container')!;
    const isShown = (element: Element) =>
      element.checkVisibility({ visibilityProperty: true, opacityProperty: true });
    const findScreen = (element: Element) =>
      map.contains(element)
        ? 'map'
        : (element.closest('[id^="plugin-"]:not([id$="-heading"])')?.id.slice('plugin-'.length) ?? 'page');

    const columns = Math.ceil(innerWidth / cellPixels);
    const rows = Math.ceil(innerHeight / cellPixels);
    const context = new OffscreenCanvas(columns, rows).getContext('2d', { willReadFrequently: true })!;
    context.imageSmoothingQuality = 'high';
    for (const canvas of map.querySelectorAll('canvas')) {
      if (!canvas.width || !canvas.height || !isShown(canvas)) continue;
      const { left, top, width, height } = canvas.getBoundingClientRect();
      context.drawImage(canvas, left / cellPixels, top / cellPixels, width / cellPixels, height / cellPixels);
    }
    const { data } = context.getImageData(0, 0, columns, rows);
    const colors = Array.from({ length: columns * rows }, (_, index): Sight['colors'][number] => {
      const x = ((index % columns) + 0.5) * cellPixels;
      const y = (Math.floor(index / columns) + 0.5) * cellPixels;
      if (!map.contains(document.elementFromPoint(x, y))) return null;
      return [data[4 * index]!, data[4 * index + 1]!, data[4 * index + 2]!];
    });

    // What greets, tells of the line, takes turns, belongs to the mouse or shows where there is room.
    const beside =
      '[id^="plugin-startup-"], #plugin-onboarding, #plugin-rhpane-top, .top-message, [data-plugin="nearest-stations"], #map-container';
    const texts: Sight['texts'] = {};
    const add = (element: Element, text: string) => text && (texts[findScreen(element)] ??= []).push(text);
    const walker = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT);
    while (walker.nextNode()) {
      const parent = walker.currentNode.parentElement!;
      const text = walker.currentNode.textContent!.replace(/\s+/g, ' ').trim();
      if (!parent.closest(beside) && isShown(parent)) add(parent, text);
    }
    for (const field of document.querySelectorAll('input'))
      if (!field.closest(beside) && isShown(field)) add(field, field.value);
    for (const town of map.querySelectorAll<HTMLElement>('[data-label]')) {
      // Under a globe.
      if (!town.checkVisibility({ visibilityProperty: true })) continue;
      const { left, right, top, bottom } = town.getBoundingClientRect();
      const [x, y] = [(left + right) / 2, (top + bottom) / 2];
      const { label, temp } = town.dataset;
      if (x > 0 && y > 0 && x < innerWidth && y < innerHeight) add(town, temp ? `${label}: ${temp}` : label!);
    }

    const choice = (['overlay', 'product', 'level', 'timestamp'] as const).map((key) => K.store.get(key));
    return { colors, texts, choice: choice.join(' ') };
  });

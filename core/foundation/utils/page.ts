import { platform } from '../page/rootScope';

/** How long a touch lasts to count as a long press, in ms. */
export const longPressTime = 600;
export const maxCanvasRatio = 2;
export const canvasRatio = Math.min(globalThis.devicePixelRatio || 1, maxCanvasRatio);

/**
 * For a chart, which is drawn once: by the processor. The GPU would first have to translate its programs for curves and
 * gradients, and meanwhile shows no frame and lets no tap through.
 */
export const getChartContext = (canvas: HTMLCanvasElement): CanvasRenderingContext2D | null =>
  canvas.getContext('2d', { willReadFrequently: true });

export const emptyGIF = 'data:image/gif;base64,R0lGODlhAQABAIAAAAAAAP///ywAAAAAAQABAAACAUwAOw==';

export function $<Found extends Element = HTMLElement>(
  selector: string,
  root: ParentNode = document,
): Found | null {
  return root.querySelector<Found>(selector);
}

export interface Refs {
  node: HTMLElement;
  refs: Record<string, HTMLElement>;
}

/** The element and its descendants by their `data-ref`. */
export function getRefs(elementOrSelector: HTMLElement | string): Refs {
  const node = typeof elementOrSelector === 'string' ? $(elementOrSelector) : elementOrSelector;
  if (!node) throw new Error(`utils: no element matches "${String(elementOrSelector)}"`);
  const refs: Record<string, HTMLElement> = {};
  for (const element of node.querySelectorAll<HTMLElement>('[data-ref]'))
    refs[element.dataset.ref!] = element;
  return { node, refs };
}

export function loadScript(address: string, prepare?: (script: HTMLScriptElement) => void): Promise<Event> {
  return new Promise((done, fail) => {
    const script = document.createElement('script');
    script.async = true;
    script.onload = done;
    script.onerror = fail;
    document.head.append(script);
    prepare?.(script);
    script.src = address;
  });
}

/** Yields whether the browser has let it happen. */
export function copy2clipboard(text: string): boolean {
  const focused = document.activeElement as HTMLElement | null;
  const area = document.createElement('textarea');
  area.value = text;
  document.body.append(area);
  area.select();
  const isCopied = document.execCommand('copy');
  area.remove();
  focused?.focus({ preventScroll: true });
  return isCopied;
}

export function download(data: BlobPart, type: string, fileName: string): void {
  const address = URL.createObjectURL(data instanceof Blob ? data : new Blob([data], { type }));
  const link = document.createElement('a');
  link.href = address;
  link.download = fileName;
  link.style.display = 'none';
  document.body.append(link);
  link.click();
  link.remove();
  // The browser reads the address after the click has returned.
  setTimeout(() => URL.revokeObjectURL(address), 1000);
}

export function preventDefault<Handled extends Event>(
  handler: (event: Handled) => unknown,
): (event: Handled) => void {
  return (event) => {
    event.preventDefault();
    handler(event);
  };
}

export function isTouchEvent(event: Event): event is TouchEvent {
  return 'touches' in event && (event as TouchEvent).touches?.length > 0;
}

/** Frees the video's decoder and connection. */
export function unloadVideo(video: HTMLVideoElement): void {
  video.pause();
  video.removeAttribute('src');
  for (const source of video.querySelectorAll('source')) source.removeAttribute('src');
  video.load();
}

/** Calls back for every change, not for the value at hand. */
export function subscribeToChange<Value>(
  reactive: { subscribe: (callback: (value: Value) => void) => () => void },
  callback: (value: Value) => void,
): () => void {
  let isFirst = true;
  const unsubscribe = reactive.subscribe((value) => {
    if (!isFirst) callback(value);
  });
  isFirst = false;
  return unsubscribe;
}

interface NativeBridge {
  registerPlugin: (name: string) => unknown;
}

const nativePlugins = new Map<string, unknown>();

/**
 * The host's plugin of that name, or null without a host. Whether the host implements it shows only when it is
 * called, so a caller handles failing calls too.
 */
export function getNativePlugin<NativePlugin = Record<string, (options?: unknown) => Promise<unknown>>>(
  name: string,
): NativePlugin | null {
  const bridge = (globalThis as { Capacitor?: NativeBridge }).Capacitor;
  if (!bridge) return null;
  if (!nativePlugins.get(name)) {
    try {
      nativePlugins.set(name, bridge.registerPlugin(name));
    } catch (error) {
      console.warn(`Plugin "${name}" could not be registered:`, error);
      return null;
    }
  }
  return (nativePlugins.get(name) as NativePlugin | undefined) ?? null;
}

declare const __KOVRA_STORE_PAGES__: Record<'ios' | 'android', string>;

/** Leaves for the app's own page in the platform's app store. */
export function openInApp(): void {
  location.href = __KOVRA_STORE_PAGES__[platform === 'ios' ? 'ios' : 'android'];
}

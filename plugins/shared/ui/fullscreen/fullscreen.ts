const elementFields = [
  'fullscreenElement',
  'webkitFullscreenElement',
  'mozFullScreenElement',
  'msFullscreenElement',
];
const requests = [
  'requestFullscreen',
  'webkitRequestFullscreen',
  'mozRequestFullScreen',
  'msRequestFullscreen',
];
const exits = ['exitFullscreen', 'webkitExitFullscreen', 'mozCancelFullScreen', 'msExitFullscreen'];
const changeEvents = [
  'fullscreenchange',
  'webkitfullscreenchange',
  'mozfullscreenchange',
  'MSFullscreenChange',
];

type Dictionary = Record<string, unknown>;

async function callFirst(target: object, names: string[], failure: string): Promise<void> {
  const name = names.find((candidate) => typeof (target as Dictionary)[candidate] === 'function');
  if (!name) throw new Error(failure);
  await (target as Record<string, () => unknown>)[name]?.();
}

/** The element that is shown full screen, or null. */
export function getFullscreenElement(): Element | null {
  const fields = document as unknown as Dictionary;
  return (elementFields.map((name) => fields[name]).find(Boolean) as Element | undefined) ?? null;
}

/** Enters or leaves full screen; without a wanted state, the opposite of now. */
export async function toggleFullscreen(element: Element, wanted = !getFullscreenElement()): Promise<void> {
  const current = getFullscreenElement();
  if (wanted) {
    if (current !== element) await callFirst(element, requests, 'Could not enter fullscreen mode.');
  } else if (current) {
    await callFirst(document, exits, 'Could not exit fullscreen mode.');
  }
}

export function toggleBodyFullscreen(wanted?: boolean): Promise<void> {
  return toggleFullscreen(document.body, wanted);
}

export function onFullscreenChange(listener: EventListener, element: Element = document.body): void {
  for (const name of changeEvents) element.addEventListener(name, listener);
}

export function offFullscreenChange(listener: EventListener, element: Element = document.body): void {
  for (const name of changeEvents) element.removeEventListener(name, listener);
}

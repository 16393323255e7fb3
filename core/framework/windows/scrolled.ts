/** The content of a screen, or a page of it: the element of that class, and how far it is down. */
export interface Scrolled {
  className: string;
  index: number;
  top: number;
}

/** The parts of a screen that are scrolled. */
export const listScrolled = (node: HTMLElement): Scrolled[] =>
  [...node.querySelectorAll('.plugin__content, .plugin__content *')]
    .filter(({ scrollTop }) => scrollTop > 0)
    .map((element) => {
      const { className, scrollTop: top } = element;
      return { className, index: [...node.getElementsByClassName(className)].indexOf(element), top };
    });

/** Holds the content there while it loads, until the user touches anything. */
export function keepScrolled(node: HTMLElement, scrolled: readonly Scrolled[]): void {
  const scroll = () => {
    for (const { className, index, top } of scrolled) {
      const element = node.getElementsByClassName(className)[index];
      if (element) element.scrollTop = top;
    }
  };
  const observer = new MutationObserver(scroll);
  observer.observe(node, { childList: true, subtree: true, characterData: true });
  const touched = new AbortController();
  const options = { capture: true, passive: true, signal: touched.signal };
  node.addEventListener('load', scroll, options);
  const stop = () => {
    observer.disconnect();
    touched.abort();
  };
  for (const name of ['pointerdown', 'wheel', 'keydown']) document.addEventListener(name, stop, options);
  scroll();
}

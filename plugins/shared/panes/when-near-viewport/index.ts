import type { Attachment } from 'svelte/attachments';

/** Runs once, when the element comes near what its pane shows; a margin of 100% is one more screen. */
export const whenNearViewport =
  (run: () => void, rootMargin = '200px'): Attachment =>
  (element) => {
    const observer = new IntersectionObserver(
      (entries) => {
        if (!entries.some(({ isIntersecting }) => isIntersecting)) return;
        observer.disconnect();
        run();
      },
      { root: element.closest('.plugin__content'), rootMargin },
    );
    observer.observe(element);
    return () => observer.disconnect();
  };

import type { Attachment } from 'svelte/attachments';

/** Runs once, when the element comes near what its scroller shows; a margin of 100% is one more screen. */
export const whenNearViewport =
  (run: () => void, rootMargin = '200px', scroller = '.plugin__content'): Attachment =>
  (element) => {
    const observer = new IntersectionObserver(
      (entries) => {
        if (!entries.some(({ isIntersecting }) => isIntersecting)) return;
        observer.disconnect();
        run();
      },
      { root: element.closest(scroller), rootMargin },
    );
    observer.observe(element);
    return () => observer.disconnect();
  };

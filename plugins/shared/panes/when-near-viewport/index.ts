import type { Attachment } from 'svelte/attachments';

/** Runs once, when the element comes within 200 px of what its pane shows. */
export const whenNearViewport =
  (run: () => void): Attachment =>
  (element) => {
    const observer = new IntersectionObserver(
      (entries) => {
        if (!entries.some(({ isIntersecting }) => isIntersecting)) return;
        observer.disconnect();
        run();
      },
      { root: element.closest('.plugin__content'), rootMargin: '200px' },
    );
    observer.observe(element);
    return () => observer.disconnect();
  };

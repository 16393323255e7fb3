import type { Attachment } from 'svelte/attachments';

/** Whether they have changes. One may lie hidden behind another in the same pane. */
const forms = new Map<Element, () => boolean>();

/**
 * For a form in a pane: a key that slipped, or a finger that meant to scroll, must not cost what was made there. The
 * pane's cross drops it, and so does the handle of its sheet.
 */
export const holdChanges =
  (hasChanges: () => boolean): Attachment =>
  (form) => {
    const content = form.closest('.plugin__content') ?? form;
    const pane = content === form ? form : content.parentElement!;
    const holdKey = (event: Event) => {
      if ((event as KeyboardEvent).key === 'Escape' && hasChanges()) event.preventDefault();
    };
    const holdSwipe = () => {
      const isHeld = [...forms].some(([other, isChanged]) => content.contains(other) && isChanged());
      content.toggleAttribute('data-ignore-swipe', isHeld);
    };
    forms.set(form, hasChanges);
    pane.addEventListener('keydown', holdKey, true);
    pane.addEventListener('touchstart', holdSwipe, { capture: true, passive: true });
    return () => {
      forms.delete(form);
      pane.removeEventListener('keydown', holdKey, true);
      pane.removeEventListener('touchstart', holdSwipe, true);
      content.removeAttribute('data-ignore-swipe');
    };
  };

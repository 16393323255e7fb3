import type { Attachment } from 'svelte/attachments';

/** For a form in a pane: a key that slipped must not cost what was made there. The pane's cross drops it. */
export const holdChanges =
  (hasChanges: () => boolean): Attachment =>
  (form) => {
    const pane = form.closest('.plugin__content')?.parentElement ?? form;
    const hold = (event: Event) => {
      if ((event as KeyboardEvent).key === 'Escape' && hasChanges()) event.preventDefault();
    };
    pane.addEventListener('keydown', hold, true);
    return () => pane.removeEventListener('keydown', hold, true);
  };

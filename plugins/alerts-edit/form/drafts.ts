import { user } from '@kovraCore';
import type { AlertForm } from './AlertForm';
import type { EditorParams } from './loadAlertForm';

/** Alerts that were left unsaved, for as long as the app runs: the same way in leads back to them. */
const drafts = new Map<string, AlertForm>();

/** The dashboard may have been made in between. */
const toKey = (params: EditorParams, userId: number) =>
  JSON.stringify([userId, { ...params, dashboardId: undefined }]);

/** `userId` is that of whoever began it. Yields what forgets it, for an alert that turns out to be saved. */
export function keepDraft(params: EditorParams, form: AlertForm, userId: number): () => void {
  const key = toKey(params, userId);
  drafts.set(key, form);
  return () => {
    if (drafts.get(key) === form) drafts.delete(key);
  };
}

export function takeDraft(params: EditorParams): AlertForm | undefined {
  // Whoever has just signed in began it as nobody.
  for (const key of [user.getUserId(), 0].map((userId) => toKey(params, userId))) {
    const draft = drafts.get(key);
    drafts.delete(key);
    if (draft) return draft;
  }
  return undefined;
}

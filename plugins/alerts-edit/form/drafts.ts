import { user } from '@kovraCore';
import type { AlertForm } from './AlertForm';
import type { EditorParams } from './loadAlertForm';

/** An alert in the editor, and how far its maker is. */
export interface AlertProgress {
  form: AlertForm;
  stepIndex: number;
  areTermsAccepted: boolean;
}

export interface AlertDraft extends AlertProgress {
  /** By `nameSubject`: what is asked for now may be an alert for another place. */
  subject: string;
}

/** Alerts that were left unsaved, for as long as the app runs: the same way in leads back to them. */
const drafts = new Map<string, AlertForm>();

/** The dashboard may have been made in between. */
export const nameSubject = (params: EditorParams): string =>
  JSON.stringify({ ...params, dashboardId: undefined, draft: undefined });

const toKey = (params: EditorParams, userId: number) => JSON.stringify([userId, nameSubject(params)]);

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

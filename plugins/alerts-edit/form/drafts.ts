import { store } from '@kovraCore';
import type { AlertForm } from './AlertForm';
import type { EditorParams } from './loadAlertForm';

/** New alerts that were left unsaved, for as long as the app runs: the same way in leads back to them. */
const drafts = new Map<string, AlertForm>();

/** The dashboard may have been made in between. */
const toKey = (params: EditorParams) =>
  JSON.stringify([store.get('user')?.id, { ...params, dashboardId: undefined }]);

export const keepDraft = (params: EditorParams, form: AlertForm): void =>
  void drafts.set(toKey(params), form);

export function takeDraft(params: EditorParams): AlertForm | undefined {
  const key = toKey(params);
  const draft = drafts.get(key);
  drafts.delete(key);
  return draft;
}

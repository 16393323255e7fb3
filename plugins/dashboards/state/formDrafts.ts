import { plugins, store, user } from '@kovraCore';
import { onDestroy } from 'svelte';

/** What the user has changed in the pane's forms and not saved, by the names of the fields. */
export type FormDrafts = Record<string, unknown>;

const fields = new Map<string, () => unknown>();
/** A form may wait for the service before it shows, or for its user, whose session has ended. */
let waiting: FormDrafts = {};
let ownerId = user.getUserId();

/** For whoever comes back to the pane. */
export const describeDrafts = (): FormDrafts => ({
  ...waiting,
  ...Object.fromEntries([...fields].map(([name, describe]) => [name, describe()])),
});

export function returnDrafts(drafts: FormDrafts = {}): void {
  waiting = drafts;
}

/**
 * For the component that is being created: yields what `describe` told of the field when the user left it, if they come
 * back to it. The name says what it is about: another item's title is another field.
 */
export function takeUpDraft<Value>(name: string, describe: () => Value): Value | undefined {
  const { [name]: draft, ...others } = waiting;
  waiting = others;
  fields.set(name, describe);
  onDestroy(() => {
    if (fields.get(name) !== describe) return;
    fields.delete(name);
    if (!user.isLoggedIn()) waiting = { ...waiting, [name]: describe() };
  });
  return draft as Value | undefined;
}

// It stays for as long as the app runs. A page that was loaded again after the session's end knows only whose pane it was.
store.on('user', () => {
  if (user.isOthers(ownerId || plugins.dashboards.openedBy)) waiting = {};
  ownerId = user.getUserId() || ownerId;
});

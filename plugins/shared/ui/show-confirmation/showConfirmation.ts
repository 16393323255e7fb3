import { mount, unmount } from 'svelte';
import ConfirmationDialog from './ConfirmationDialog.svelte';

export interface ConfirmationOptions {
  /** Where the dialog is placed, by default the page's body. */
  parentElement?: HTMLElement;
  verticalPosition?: 'center' | 'top';
}

/** Asks a yes-or-no question over the parent element; the first answer counts. */
export async function showConfirmation(message: string, options: ConfirmationOptions = {}): Promise<boolean> {
  const { parentElement: target = document.body, verticalPosition } = options;
  const { promise, resolve } = withResolvers<boolean>();
  const dialog = mount(ConfirmationDialog, { target, props: { message, resolve, verticalPosition } });
  const answer = await promise;
  void unmount(dialog);
  return answer;
}

function withResolvers<Value>() {
  let resolve!: (value: Value) => void;
  const promise = new Promise<Value>((done) => (resolve = done));
  return { promise, resolve };
}

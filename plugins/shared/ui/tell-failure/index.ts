import { topMessage, trans } from '@kovraCore';

/** A passing word, for a step whose button has gone by then or has no room for a note beside it. */
export function tellFailure(text = trans.t.GENERAL_ERROR): void {
  void topMessage.displayTopMessage({ html: text, type: 'error', timeout: 5000 });
}

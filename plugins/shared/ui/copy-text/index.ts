import { topMessage, trans, utils } from '@kovraCore';

/** Yields whether the text is in the clipboard. Where the browser refuses, it is shown, to be copied by hand. */
export function copyText(text: string): boolean {
  const isCopied = utils.copy2clipboard(text);
  if (!isCopied) {
    const html = `${trans.t.COPY_TO_C}:<br><span style="user-select: all">${utils.sanitizeHTML(text)}</span>`;
    void topMessage.displayTopMessage({ type: 'warning', html });
  }
  return isCopied;
}

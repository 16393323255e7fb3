export interface CreditPart {
  text: string;
  href?: string;
  isBreak?: boolean;
}

/** Of a partner's credit only the texts, the line breaks and links to pages are shown. */
export function readCredit(html: string): CreditPart[] {
  // Nothing in a document made this way loads or runs.
  const { body } = new DOMParser().parseFromString(html, 'text/html');
  const read = (node: Node): CreditPart[] => {
    if (node instanceof Text) return [{ text: node.data }];
    if (!(node instanceof HTMLElement) || node.matches('script, style')) return [];
    if (node.matches('br')) return [{ text: '', isBreak: true }];
    const href = node.getAttribute('href') ?? '';
    if (node.matches('a') && /^https?:\/\//i.test(href)) return [{ text: node.textContent, href }];
    return [...node.childNodes].flatMap(read);
  };
  return [...body.childNodes].flatMap(read);
}

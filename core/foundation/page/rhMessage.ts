import { $ } from '../utils';

/** Fills the area below the right-hand pane; text from outside goes through `sanitizeHTML` first. */
export function insert(html: string, onClick: () => void = () => {}): void {
  const element = $('[data-ref="bottomMessages"]');
  if (!element) return;
  element.innerHTML = html;
  element.onclick = onClick;
}

export function clear(): void {
  insert('');
}

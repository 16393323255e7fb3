/** Whether a key is meant for the page as a whole, and not for a field, a slider or the browser. */
export function isPageKey(event: KeyboardEvent): boolean {
  const { target, defaultPrevented, altKey, ctrlKey, metaKey } = event;
  if (defaultPrevented || altKey || ctrlKey || metaKey) return false;
  return !(target instanceof Element && target.closest('input, textarea, select, [role="slider"]'));
}

export function toggleClass(element: Element, isOn: boolean, className: string): void {
  element.classList.toggle(className, isOn);
}

/** Replaces the page's class that matches the pattern, or adds the class when none does. */
export function replaceClass(pattern: RegExp, className: string): void {
  const { classList } = document.body;
  for (const name of [...classList]) if (pattern.test(name)) classList.remove(name);
  classList.add(className);
}

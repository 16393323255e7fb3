/** Gives what a component stands in a class for as long as the component is there, for the styles of what is around it. */
export const markAncestor = (selector: string, className: string) => (element: Element) => {
  const ancestor = element.closest(selector);
  ancestor?.classList.add(className);
  return () => ancestor?.classList.remove(className);
};

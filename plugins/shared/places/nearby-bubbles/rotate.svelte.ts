const shownMs = 3000;

/** Shows one item after the other, again from the first whenever the list changes; less motion keeps the first. */
export function rotate<Item>(getItems: () => readonly Item[]): { readonly current: Item | undefined } {
  let index = $state(0);
  $effect(() => {
    const { length } = getItems();
    index = 0;
    if (length < 2 || matchMedia('(prefers-reduced-motion: reduce)').matches) return;
    const timer = setInterval(() => (index = (index + 1) % length), shownMs);
    return () => clearInterval(timer);
  });
  return {
    get current() {
      const items = getItems();
      return items[index % items.length];
    },
  };
}

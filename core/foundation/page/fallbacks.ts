type Copying = Pick<unknown[], 'toReversed' | 'toSorted' | 'toSpliced'>;

/** What the oldest engines lack of the functions that the app calls everywhere. */
const copying: ThisType<unknown[]> & Copying = {
  toReversed() {
    return [...this].reverse();
  },
  toSorted(compare) {
    return [...this].sort(compare);
  },
  toSpliced(...change: [number, number, ...unknown[]]) {
    const copy = [...this];
    copy.splice(...change);
    return copy;
  },
};

for (const [name, value] of Object.entries(copying)) {
  if (!(name in Array.prototype)) Object.defineProperty(Array.prototype, name, { value });
}

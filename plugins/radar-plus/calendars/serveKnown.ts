/** For a record that seldom changes: the last answer serves at once, and a newer one from the next call on. */
export function serveKnown<Value>(load: () => Promise<Value>): () => Promise<Value> {
  let known: Value | undefined;
  return async () => {
    const newest = load().then((value) => (known = value));
    if (known === undefined) return newest;
    newest.catch(() => {});
    return known;
  };
}

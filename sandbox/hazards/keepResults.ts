/** Remembers the newest results of a costly function of one key, and none that has failed. */
export function keepResults<Key, Result>(most: number, work: (key: Key) => Promise<Result>) {
  const results = new Map<Key, Promise<Result>>();
  return (key: Key): Promise<Result> => {
    let result = results.get(key);
    if (!result) {
      results.set(key, (result = work(key)));
      result.catch(() => results.delete(key));
      if (results.size > most) results.delete(results.keys().next().value!);
    }
    return result;
  };
}

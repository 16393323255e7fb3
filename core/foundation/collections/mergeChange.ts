interface Change {
  before?: unknown;
  value: unknown;
}

const isList = Array.isArray as (value: unknown) => value is unknown[];
const isRecord = (value: unknown) => typeof value === 'object' && value !== null && !isList(value);

/** The newest list, with what the user has added, removed and moved in theirs. */
function mergeLists(newest: unknown[], before: unknown[], after: unknown[]): unknown[] {
  const isRemoved = (entry: unknown) => before.includes(entry) && !after.includes(entry);
  const isAdded = (entry: unknown) => after.includes(entry) && !before.includes(entry);
  const kept = newest.filter((entry) => !isRemoved(entry) && !isAdded(entry));

  const selectShared = (list: unknown[]) =>
    list.filter((entry) => before.includes(entry) && kept.includes(entry));
  const ordered = selectShared(after);
  const isMoved = selectShared(before).some((entry, index) => entry !== ordered[index]);
  const next = ordered.values();
  const merged = isMoved ? kept.map((entry) => (ordered.includes(entry) ? next.next().value : entry)) : kept;

  for (const [index, entry] of after.entries()) {
    if (!isAdded(entry) || merged.includes(entry)) continue;
    const follower = after.slice(index + 1).find((other) => merged.includes(other));
    merged.splice(follower === undefined ? merged.length : merged.indexOf(follower), 0, entry);
  }
  return merged;
}

/** Makes a user's change of a list in the newest one: what others have done to it since stays. */
export function mergeChange(
  newest: unknown,
  { before, value }: { before?: unknown; value: unknown },
): unknown {
  return isList(newest) && isList(value) ? mergeLists(newest, isList(before) ? before : [], value) : value;
}

/**
 * Makes one change of two. The account may have heard of the first by now: what the second takes back is a change all
 * the same.
 */
export function joinChanges(first: Change, second: Change): Change {
  const value = mergeChange(first.value, second);
  if (!isList(first.before) || !isList(second.before) || !isList(second.value)) {
    // Each of them may have changed other fields.
    const fields = isRecord(first.before) && { ...(second.before as object), ...(first.before as object) };
    return { before: fields || first.before, value };
  }
  const { before, value: after } = second as Record<keyof Change, unknown[]>;
  const removed = before.filter((entry) => !after.includes(entry));
  const added = after.filter((entry) => !before.includes(entry));
  const known = first.before.filter((entry) => !added.includes(entry) && !removed.includes(entry));
  return { before: [...known, ...removed], value };
}

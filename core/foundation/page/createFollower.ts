/** Yields what a component calls as it reads a value; each `update` then lets it read anew. */
type CreateFollower = (begin: (update: () => void) => void) => () => void;

let create: CreateFollower | undefined;

/** What draws the components comes after the core, with the first of them, and hands this in. */
export function setFollowers(createFollower: CreateFollower): void {
  create = createFollower;
}

export const createFollower: CreateFollower = (begin) => {
  let follow: (() => void) | undefined;
  return () => (follow ??= create?.(begin))?.();
};

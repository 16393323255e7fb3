import { type Gl } from './Gl';

type Guard = <Result>(work: () => Result) => Result;

const guards = new WeakMap<Gl, Guard>();

/** Says how work on a context is to be run that its owner shares with others. */
export const guardContext = (gl: Gl, guard: Guard): void => void guards.set(gl, guard);

/**
 * Runs GPU work that happens outside the map's own drawing, such as an upload when a picture has arrived. The map's
 * engine shares its context with us and remembers its state.
 */
export function runGuarded<Result>(gl: Gl, work: () => Result): Result {
  const guard = guards.get(gl);
  return guard ? guard(work) : work();
}

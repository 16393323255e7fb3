/** How several layers want something that the map has once: it follows the latest of them, in whatever order they leave. */
export class Wishes<Value> {
  private readonly values = new Map<string, Value>();

  /** The latest of those that have not been taken back. */
  get latest(): Value | undefined {
    return [...this.values.values()].at(-1);
  }

  /** Takes the place of the owner's former wish; without a value that one is taken back. */
  set(owner: string, value: Value | undefined): void {
    this.values.delete(owner);
    if (value !== undefined) this.values.set(owner, value);
  }
}

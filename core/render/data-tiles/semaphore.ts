/**
 * Limits how many asynchronous tasks run at once. A task awaits `enter` and calls `exit` once when
 * it is done; one that finds no place leaves its `resolve` in a linked queue, which gives them out
 * in order of arrival.
 */
interface QueueNode<T> {
  item: T;
  next: QueueNode<T> | null;
}

/** First in, first out, without moving the other items. */
export class LinkedQueue<T> {
  count = 0;
  private first: QueueNode<T> | null = null;
  private last: QueueNode<T> | null = null;

  get empty(): boolean {
    return this.count === 0;
  }

  get front(): T {
    if (!this.first) throw new Error('Cannot peek, queue is empty.');
    return this.first.item;
  }

  enqueue(item: T): void {
    const node = { item, next: null };
    if (this.last) this.last.next = node;
    else this.first = node;
    this.last = node;
    this.count++;
  }

  dequeue(): T {
    const node = this.first;
    if (!node) throw new Error('Cannot dequeue, queue is empty.');
    this.first = node.next;
    // Without this, `enqueue` would hang the next item on a node already taken out, and `first`
    // would stay null.
    if (!this.first) this.last = null;
    this.count--;
    return node.item;
  }
}

/** Lets at most `capacity` tasks in at a time, in the order in which they came. */
export class Semaphore {
  private inside = 0;
  private waiting = new LinkedQueue<() => void>();

  constructor(private readonly capacity: number) {
    if (!Number.isInteger(capacity) || capacity < 1) {
      throw new RangeError(`Semaphore capacity must be a positive integer, got: ${capacity}`);
    }
  }

  enter(): Promise<void> {
    if (this.inside < this.capacity) {
      this.inside++;
      return Promise.resolve();
    }
    return new Promise((resolve) => this.waiting.enqueue(resolve));
  }

  exit(): void {
    if (this.inside <= 0) {
      throw new Error('Tried to exit Semaphore, but inside count is 0 or lower. This indicates a bug.');
    }
    this.inside--;
    if (this.waiting.empty) return;
    // The freed place goes to the waiter before it resumes, so a newcomer that calls `enter` in
    // between finds it full: with capacity 2 the count goes 2, 1, 2.
    this.inside++;
    this.waiting.dequeue()();
  }
}

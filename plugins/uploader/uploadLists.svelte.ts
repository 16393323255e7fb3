/*
 * Keeps one list of uploads in reactive state and fills it from the service. Opening, paging and
 * reloading all end in one private load, which sends the id of the last entry it holds as a cursor
 * and appends what comes back. A generation counter ties each answer to its request, so that a
 * late one for an earlier list is dropped.
 */
import { http } from '@kovraCore';
import * as v from 'valibot';
import { listOf } from '../shared/state/answer-shapes/index';
import { uploadShape } from '../shared/routes/user-files/index';

const listedShape = v.object({ ...uploadShape.entries, _id: v.string() });
export const pageShape = v.object({ uploads: listOf(listedShape, ({ _id }) => _id) });

export type ListedUpload = v.InferOutput<typeof listedShape>;

/** A list of the upload service, loaded page by page. */
export class UploadList {
  uploads = $state.raw<ListedUpload[]>([]);
  status = $state<'idle' | 'loading' | 'failed'>('idle');
  /**
   * True until a path is opened, so that loadMore asks for nothing before.
   */
  private isExhausted = true;
  private generation = 0;
  private source = { path: '', qs: {}, isPaged: false };

  /** Shows another list; without a path none. */
  open(path = '', qs = {}, isPaged = false): void {
    this.source = { path, qs, isPaged };
    this.uploads = [];
    // Counts even when no load follows: closing a list with an empty path still voids the answer
    // on its way.
    this.generation++;
    // Has to come before loadMore, which returns at once while the status is 'loading'.
    this.status = 'idle';
    this.isExhausted = !path;
    this.loadMore();
  }

  /** Asks for the next page, or again for the one that failed. */
  loadMore(): void {
    if (this.status === 'loading' || this.isExhausted) return;
    void this.load(this.source.isPaged ? this.uploads : []);
  }

  /** What is shown stays until the answer is there. */
  reload(): void {
    this.isExhausted = false;
    void this.load([]);
  }

  drop(id: string): void {
    this.uploads = this.uploads.filter(({ _id }) => _id !== id);
  }

  private async load(before: ListedUpload[]): Promise<void> {
    const own = ++this.generation;
    const { path, qs, isPaged } = this.source;
    const lastId = before.length ? encodeURIComponent(before.at(-1)!._id) : undefined;
    this.status = 'loading';
    const answer = await http
      .get(path, { qs: { ...qs, lastId }, cache: false, shape: pageShape })
      .catch(() => undefined);
    if (own !== this.generation) return;
    this.status = answer ? 'idle' : 'failed';
    if (!answer) return;
    // Read again after the wait, so that an upload dropped meanwhile is not put back from
    // `before`. A reload passes an empty `before`, and its answer replaces everything.
    const held = before.length ? this.uploads : [];
    const added = answer.data.uploads.filter(({ _id }) => !held.some((other) => other._id === _id));
    this.uploads = [...held, ...added];
    // A page that brings nothing new ends the list; otherwise the same cursor would be sent again
    // and again.
    this.isExhausted = !isPaged || !added.length;
  }
}

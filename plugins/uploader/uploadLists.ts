/*
 * Opens a list of uploads whose loader turns the page number into a cursor: the encoded id of the
 * last item held. Parsing renames `_id` to `id`, which both the cursor and the check of the list
 * rely on.
 */
import { http } from '@kovraCore';
import * as v from 'valibot';
import { uploadShape } from '../shared/routes/user-files/index';
import { listOf } from '../shared/state/answer-shapes/index';
import { PagedList } from '../shared/state/paged-list/index';

const listedShape = v.pipe(
  v.object({ ...uploadShape.entries, _id: v.string() }),
  v.transform(({ _id: id, ...upload }) => ({ ...upload, id })),
);
export const pageShape = v.object({ uploads: listOf(listedShape, ({ id }) => id) });

export type ListedUpload = v.InferOutput<typeof listedShape>;
export type UploadList = PagedList<ListedUpload>;

/** A list of the upload service, whose first page is on its way. */
export function openUploadList(path: string, qs = {}, isPaged = false): UploadList {
  const list: UploadList = new PagedList(async (page) => {
    // Without paging, page 0 is the whole list, so later pages are empty without a request.
    if (page && !isPaged) return [];
    // Page 0 sends no cursor, whatever the list still holds.
    const last = page ? list.items.at(-1) : undefined;
    const lastId = last && encodeURIComponent(last.id);
    const options = { qs: { ...qs, lastId }, cache: false, shape: pageShape };
    return (await http.get(path, options)).data.uploads;
  });
  void list.loadMore();
  return list;
}

/*
 * Reads, posts, upvotes and reports article comments below one path. Reads pass a list shape to
 * `http`, while a post asks of its answer no more than an id. Posting goes through `createOnce`,
 * which gets both a way to send and a way to list equal comments; the latter reads through
 * `fetchComments` as well.
 */
import { createOnce, http, user } from '@kovraCore';
import * as v from 'valibot';
import { lenient, listOf, webAddress } from '../../shared/state/answer-shapes/index';

export const commentReportCategories = [
  'HATE_SPEECH',
  'HARASSMENT_OR_BULLYING',
  'SEXUAL_CONTENT_OR_NUDITY',
  'VIOLENCE_OR_THREATS',
  'SPAM_OR_MISLEADING',
  'ILLEGAL_ACTIVITIES',
  'MISINFORMATION',
  'CHILD_EXPLOITATION',
  'SELF_HARM_OR_SUICIDE',
  'COPYRIGHT_VIOLATION',
  'OFFENSIVE_LANGUAGE',
  'PRIVACY_VIOLATION',
  'TERRORISM_OR_EXTREMISM',
  'CULTURAL_INSENSITIVITY',
  'UNCATEGORIZED',
] as const;

export interface CommentOrder {
  sortBy: 'likes' | 'created';
  sortOrder: 'desc' | 'asc';
}

/**
 * A missing or malformed count becomes 0 and does not spoil the whole comment.
 */
const count = v.fallback(v.number(), 0);

const commentShape = v.object({
  id: v.union([v.string(), v.number()]),
  author: v.object({ name: v.string(), avatar: lenient(webAddress), badge: lenient(v.string()) }),
  text: v.string(),
  created: v.string(),
  likeCount: count,
  hasLiked: lenient(v.boolean()),
  replyCount: count,
});

export type CommentRecord = v.InferOutput<typeof commentShape>;
export type CommentId = CommentRecord['id'];

const path = '/articles/comments';

/** A page of an article's comments or, `nested`, of a comment's replies. */
export async function fetchComments(parentId: CommentId, page: number, order: CommentOrder, nested?: true) {
  const qs = { parentId: encodeURIComponent(parentId), nested, page, ...order };
  return (await http.get(path, { qs, cache: false, shape: listOf(commentShape, ({ id }) => id) })).data;
}

/** Only an answer with the new comment's id says that it has arrived, and lets the draft go. */
export function postComment(articleId: number, parentId: CommentId, text: string): Promise<{ id: string }> {
  const data = { parentId, text: text.trim(), articleId: String(articleId) };
  // The article itself as parent means a comment of the first level. Ids come as strings or
  // numbers, so both are compared as strings: article 12 with parent '12' gives undefined, with
  // parent 'c7' true.
  const nested = String(parentId) === data.articleId ? undefined : true;
  return createOnce({
    wish: data,
    async send() {
      const answer = await http.post(path, { data, shape: v.pick(commentShape, ['id']) });
      return { id: String(answer.data.id) };
    },
    // Looks only at the newest page, where a comment just sent would stand. The comparison needs
    // the trimmed text of `data`, since that is what was sent; the raw `text` could differ by its
    // outer spaces.
    async listAlike() {
      const newest = await fetchComments(parentId, 0, { sortBy: 'created', sortOrder: 'desc' }, nested);
      return newest
        .filter((comment) => comment.author.name === user.getUsername() && comment.text === data.text)
        .map(({ id, created }) => ({ id: String(id), createdAt: new Date(created) }));
    },
  });
}

export const upvoteComment = (id: CommentId) => http.put(`${path}/${encodeURIComponent(id)}/upvote`);

export const reportComment = (id: CommentId, category: string) =>
  http.post(`${path}/${encodeURIComponent(id)}/report`, { data: { category } });

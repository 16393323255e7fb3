import { minuteMs } from '../sky/frameTimes';
import { hashNumber } from '../world/noise';
import { commentTexts, readerNames, replyTexts } from './articleTexts';
import { getPublishedTs, leadSlot } from './writeArticle';

/** Ids of the accounts that have clapped, on top of the claps that the world came with. */
export interface Applause {
  given: number;
  accounts: Set<number>;
}

export interface Comment {
  /** Begins with the article's id and a hyphen. */
  id: string;
  /** The article's id for a comment, the comment's for a reply. */
  parentId: string;
  author: { name: string; hasAvatar: boolean; badge?: string };
  text: string;
  createdTs: number;
  likes: Applause;
  /** The category by the account that reported it. */
  reports: Map<number, string>;
}

export interface Thread {
  claps: Applause;
  comments: Comment[];
}

export const countApplause = ({ given, accounts }: Applause): number => given + accounts.size;

export function addComment(
  { comments }: Thread,
  articleId: number,
  fields: Pick<Comment, 'parentId' | 'author' | 'text' | 'createdTs'>,
  given = 0,
): Comment {
  const id = `${articleId}-${comments.length}`;
  const comment: Comment = { ...fields, id, likes: { given, accounts: new Set() }, reports: new Map() };
  comments.push(comment);
  return comment;
}

/** What the sample world's own readers have said under an article. */
export function createThread(articleId: number): Thread {
  const thread: Thread = {
    claps: { given: 12 + Math.floor(300 * hashNumber(articleId, 1)), accounts: new Set() },
    comments: [],
  };
  const isLead = articleId % 100 === leadSlot;
  const count = isLead ? 30 : articleId % 6;
  const getReader = (i: number) => ({ name: readerNames[i % readerNames.length]!, hasAvatar: i % 4 !== 3 });
  const staff = { name: 'Edda Brandt', hasAvatar: true, badge: 'staff' };
  for (let i = 0; i < count; i++) {
    const createdTs = getPublishedTs(articleId) + 3 * (i + 1) * minuteMs;
    const text = commentTexts[(i + articleId) % commentTexts.length]!;
    const fields = {
      parentId: String(articleId),
      author: isLead && i === 1 ? staff : getReader(i),
      text,
      createdTs,
    };
    const { id } = addComment(thread, articleId, fields, count - i);
    for (let k = 0; k < (isLead ? ([3, 0, 12][i] ?? 0) : 0); k++) {
      const author = k === 1 ? staff : getReader(i + k + 4);
      const reply = {
        parentId: id,
        author,
        text: replyTexts[k % replyTexts.length]!,
        createdTs: createdTs + k * minuteMs,
      };
      addComment(thread, articleId, reply, Math.max(3 - k, 0));
    }
  }
  return thread;
}

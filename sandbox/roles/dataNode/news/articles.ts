/*
 * Serves articles written on request, together with claps and comments that live in memory for as
 * long as the role does. A thread is created when its article is first asked about, and articles
 * and comments alike are found through it, since a comment's id begins with that of its article.
 * Reading works without an account, while clapping, commenting and reporting require one.
 */
import { addComment, countApplause, createThread, type Comment, type Thread } from '../../../news/threads';
import { isArticleId, slotCount, toArticleId, writeArticle } from '../../../news/writeArticle';
import { RequestError, type Role, type SandboxRequest } from '../../../server/routes';

const commentsPerPage = 10;
const longestComment = 500;

/** The address below which the roles lie. */
export const getSandboxAddress = ({ origin }: SandboxRequest): string => origin.replace(/\/[^/]+$/, '');

function takePage<Item>(items: Item[], { query }: SandboxRequest, size: number): Item[] {
  // A missing page reads as 0, since Number(null) is 0, and so gives the first page. A page past
  // the end is an empty list, not an error.
  const page = Number(query.get('page'));
  if (!Number.isInteger(page) || page < 0) throw new RequestError(400, 'Expected "page" as a number from 0');
  return items.slice(page * size, (page + 1) * size);
}

/** The news with their claps and comments. */
export const articles: Role = ({ now, accounts }) => {
  // Filled by findThread alone, so each article has one thread and changes made by one request are
  // seen by the next.
  const threads = new Map<number, Thread>();

  function readArticleId(text: unknown): number {
    if (!isArticleId(Number(text), now()))
      throw new RequestError(404, `There is no article "${String(text)}"`);
    return Number(text);
  }

  /** By the id of an article or of one of its comments. */
  function findThread(anyId: unknown): Thread {
    // An id such as "12-3" leads to article 12, and a plain "12" to itself. Checking the article
    // first keeps unknown ids from adding threads to the map.
    const id = readArticleId(String(anyId).split('-')[0]);
    if (!threads.has(id)) threads.set(id, createThread(id));
    return threads.get(id)!;
  }

  function findComment(id: unknown): Comment {
    const comment = findThread(id).comments.find((other) => other.id === id);
    if (!comment) throw new RequestError(404, `There is no comment "${String(id)}"`);
    return comment;
  }

  // The filter returns a new list, so the sorting done on it later leaves the order of the thread
  // as it is. The comparison is strict, so parentId has to be text, as it is in the path and
  // query.
  const listBelow = (parentId: unknown) =>
    findThread(parentId).comments.filter((comment) => comment.parentId === parentId);
  // A reader who is not signed in counts as id 0, so that reading never fails for want of an
  // account.
  const findReader = (request: SandboxRequest) => accounts.findByToken(request)?.account.id ?? 0;

  // The counts of likes and replies are worked out anew for each answer, and hasLiked depends on
  // who asks, so the result differs between readers.
  function describeComment({ id, author, text, createdTs, likes }: Comment, request: SandboxRequest) {
    const { name, badge, hasAvatar } = author;
    const avatar = hasAvatar
      ? `${getSandboxAddress(request)}/media/avatars/${encodeURIComponent(name)}`
      : undefined;
    return {
      id,
      author: { name, badge, avatar },
      text,
      created: new Date(createdTs).toISOString(),
      likeCount: countApplause(likes),
      hasLiked: likes.accounts.has(findReader(request)),
      replyCount: listBelow(id).length,
    };
  }

  return {
    'GET /articles/related': async (request) => {
      const { query } = request;
      const ids = Array.from({ length: slotCount }, (_, slot) => toArticleId(now(), slot));
      // Leaves out the article being read. Without an id Number(null) is 0, and the list stays
      // whole unless an article has that id.
      const others = ids.filter((id) => id !== Number(query.get('id')));
      const page = takePage(others, request, Number(query.get('pagination')) || 10);
      const written = await Promise.all(page.map((id) => writeArticle(id, getSandboxAddress(request))));
      // An undefined field is dropped when the body is turned into JSON, so the list goes out
      // without the articles' full text.
      return { body: written.map((article) => ({ ...article, content: undefined })) };
    },
    'GET /articles/:id/detail': async (request) => ({
      body: await writeArticle(readArticleId(request.params.id), getSandboxAddress(request)),
    }),
    'GET /articles/:id/interactions': (request) => {
      const { claps } = findThread(request.params.id);
      const hasUpvoted = claps.accounts.has(findReader(request));
      return {
        body: { upvotes: countApplause(claps), hasUpvoted, postcount: listBelow(request.params.id).length },
      };
    },
    'POST /articles/:id/upvote': (request) => {
      const { claps } = findThread(request.params.id);
      // The account's id goes into a set, so a second clap from the same account changes nothing.
      // The article is looked up first: an unknown one is a 404 even without an account.
      claps.accounts.add(accounts.requireAccount(request).id);
      return { body: { upvotes: countApplause(claps) } };
    },

    'GET /articles/comments': (request) => {
      const { query } = request;
      const rate = (comment: Comment) =>
        query.get('sortBy') === 'created' ? comment.createdTs : countApplause(comment.likes);
      const direction = query.get('sortOrder') === 'asc' ? 1 : -1;
      // Ranks by applause, highest first, unless the query asks for "created" or "asc". The sign
      // of direction turns the order around: with -1, ratings 2 and 5 compare as 3, which puts the
      // 5 first.
      const sorted = listBelow(query.get('parentId')).sort((a, b) => direction * (rate(a) - rate(b)));
      return {
        body: takePage(sorted, request, commentsPerPage).map((comment) => describeComment(comment, request)),
      };
    },
    'POST /articles/comments': (request) => {
      const { username } = accounts.requireAccount(request);
      const { articleId, parentId, text } = request.json<Record<string, unknown>>();
      // Text of blanks alone is refused, but the length is measured with surrounding blanks, and
      // the text is stored untrimmed.
      if (typeof text !== 'string' || !text.trim() || text.length > longestComment) {
        throw new RequestError(400, `Expected "text" of 1 to ${longestComment} characters`);
      }
      // A parent is either the article itself or a comment directly below it, so replies go one
      // level deep: a reply cannot be replied to. Both comparisons are strict, so articleId must
      // arrive as text too. An unknown comment ends in the 404 of findComment.
      if (
        typeof parentId !== 'string' ||
        (parentId !== articleId && findComment(parentId).parentId !== articleId)
      ) {
        throw new RequestError(
          400,
          'Expected "parentId" as the id of the article or of one of its own comments',
        );
      }
      const fields = { parentId, text, author: { name: username, hasAvatar: false }, createdTs: now() };
      return {
        status: 201,
        body: { id: addComment(findThread(articleId), readArticleId(articleId), fields).id },
      };
    },
    'PUT /articles/comments/:id/upvote': (request) => {
      findComment(request.params.id).likes.accounts.add(accounts.requireAccount(request).id);
      return {};
    },
    'POST /articles/comments/:id/report': (request) => {
      const { id } = accounts.requireAccount(request);
      const { category } = request.json<{ category?: unknown }>();
      // Takes only 1 to 40 capital letters and underscores, and does not check the code against a
      // list.
      if (typeof category !== 'string' || !/^[A-Z_]{1,40}$/.test(category)) {
        throw new RequestError(400, 'Expected the code of a "category"');
      }
      // Reports are kept by account, so a second one from the same account replaces its first
      // category.
      findComment(request.params.id).reports.set(id, category);
      return {};
    },
  };
};

/*
 * Fetches articles, their details and their reaction counts, and sends claps. Each answer is
 * checked against a valibot shape, and the exported types are inferred from those shapes, so a
 * changed shape changes the types with it. Articles are listed and read in the user's language.
 */
import { geolocation, http, rootScope, store } from '@kovraCore';
import * as v from 'valibot';
import { articleCardShape } from '../shared/news/article-card/index';
import { lenient, listOf, webAddress } from '../shared/state/answer-shapes/index';

const text = lenient(v.string());
/**
 * A missing or non-numeric count becomes 0 instead of failing the whole answer.
 */
const count = v.fallback(v.number(), 0);

const articleShape = v.object({
  ...articleCardShape.entries,
  author: lenient(
    v.object({ username: text, userslug: text, avatar: lenient(webAddress), profile: lenient(webAddress) }),
  ),
  published: text,
  updated: text,
});

/**
 * The content is the one field added here without a fallback: a detail without its text is
 * rejected.
 */
const detailShape = v.object({
  ...articleShape.entries,
  content: v.string(),
  containsTwitter: lenient(v.boolean()),
  viewcount: count,
});

const interactionsShape = v.object({ upvotes: count, hasUpvoted: lenient(v.boolean()), postcount: count });

export type ArticleRecord = v.InferOutput<typeof articleShape>;
export type ArticleDetail = v.InferOutput<typeof detailShape>;
export type ArticleInteractions = v.InferOutput<typeof interactionsShape>;

/** The id in `123` or in `<slug>-123`. */
export function readArticleId(id: string | number): number | undefined {
  // `2024-in-review-77` gives 77, as only digits at the end that follow a hyphen or stand alone
  // match. `review77` does not match, so Number(undefined) is NaN and the result undefined. An id
  // of 0 becomes undefined as well.
  return Number(/(?:^|-)(\d+)$/.exec(String(id))?.[1]) || undefined;
}

/** A page of the feed, or of the articles related to one; empty after the last. */
export async function fetchArticleList(relatedToArticleId: ArticleRecord['id'] | undefined, page: number) {
  // The position goes along with language and country for the feed as well as for related
  // articles; without an article id the request is for the feed.
  const { target, version, platform } = rootScope;
  const { lat, lon } = geolocation.getMyLatestPos();
  const qs = {
    id: relatedToArticleId && encodeURIComponent(relatedToArticleId),
    language: store.get('usedLang'),
    country: store.get('country'),
    page,
    pagination: 10,
    target,
    version,
    lat,
    lon,
    platform,
  };
  return (await http.get('/articles/related', { qs, shape: listOf(articleShape, ({ id }) => id) })).data;
}

export async function fetchArticleDetail(id: number): Promise<ArticleDetail> {
  const qs = { language: store.get('usedLang') };
  return (await http.get(`/articles/${id}/detail`, { qs, shape: detailShape })).data;
}

/** Never from the cache: the user's own clap changes them. */
export async function fetchArticleInteractions(
  id: number,
  abortSignal: AbortSignal,
): Promise<ArticleInteractions> {
  const options = { cache: false, shape: interactionsShape, abortSignal };
  return (await http.get(`/articles/${id}/interactions`, options)).data;
}

/** Yields the new number of claps, if the server tells it. */
export async function upvoteArticle(id: number): Promise<number | undefined> {
  const shape = lenient(v.object({ upvotes: v.number() }));
  // A count of 0 is turned into undefined too, so callers have to read undefined as "not told".
  return (await http.post(`/articles/${id}/upvote`, { shape })).data?.upvotes || undefined;
}

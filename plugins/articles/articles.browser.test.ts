/*
 * Exercises the articles in a real browser: reading ids, preparing content, the article view, and
 * above all loading and posting comments. Setup runs once for all tests, and components are
 * mounted through `show`, which removes them when the test ends. Faults set on the sandbox server
 * and a held fetch create the failures and delays. Session, storage and server outlive a single
 * test, so tests sign in or out themselves and use random texts where a comment has to be found
 * again.
 */
import { authParams, http, location, mobileUtils, plugins, servers, storage, store, trans } from '@kovraCore';
import { flushSync, mount, unmount, type Component } from 'svelte';
import { beforeAll, expect, onTestFinished, test } from 'vitest';
import { page } from 'vitest/browser';
import { registerUser, setFaults } from '../../tests/support/sandboxUser';
import { fetchArticleList, readArticleId } from './articleRequests';
import { fetchComments, postComment } from './comments/commentRequests';
import CommentsSection from './comments/CommentsSection.svelte';
import ArticleContent from './reader/ArticleContent.svelte';
import { videoFrames } from './reader/embeds';
import ArticleView from './reader/ArticleView.svelte';
import { prepareArticleContent } from './reader/prepareArticleContent';

/**
 * Mounts a component and returns the function that removes it. The removal is remembered, so a
 * test that closes the component early and the cleanup at its end share one unmount. The flush
 * makes the first effects run before the test goes on.
 */
function show<Props extends object>(component: Component<Props>, props: NoInfer<Props>) {
  const mounted = mount(component, { target: document.body, props });
  let removal: Promise<void> | undefined;
  const remove = () => (removal ??= unmount(mounted));
  onTestFinished(remove);
  flushSync();
  return remove;
}

const press = (name: string) => page.getByRole('button', { name }).first().click();
const countComments = () => document.querySelectorAll('.comment').length;
/**
 * Asks the server for the first article of the feed, so it works only once the HTTP client is
 * initialised in `beforeAll`.
 */
const findLeadId = async () => Number((await fetchArticleList(undefined, 0))[0]!.id);

beforeAll(async () => {
  authParams.init();
  http.init();
  await trans.loadLangFile('articles');
  plugins.articles.isOpen = true;
});

test.each([
  [123, 123],
  ['123', 123],
  ['2024-in-review-77', 77],
  ['review77', undefined],
])('the id in %s is %s', (text, id) => expect(readArticleId(text)).toBe(id));

/**
 * Double quotes matter here: the last case below swaps them for single ones and expects nothing to
 * remain without consent.
 */
const frame = `<iframe src="${videoFrames}/a"></iframe>`;
const own = `${servers.media}/a.jpg?x=1`;

// Pictures from the media server get a 362 wide source and one of 724 for double density, while
// the zoom keeps the full address. Foreign pictures lose only their handlers. A frame has to lie
// below the video address after `..` is resolved, and comes out sandboxed and without srcdoc.
test.each([
  [
    `<img src='https://other.example/a.jpg' onerror="x()">`,
    true,
    /^<img src="https:\/\/other.example\/a.jpg">$/,
  ],
  [`<img alt="a" src="${own}">`, true, /x=1&amp;w=362 1x, \S+w=724 2x" data-do="zoom,\S+x=1"/],
  ['<script>x()</script><a href="javascript:x()">a</a><a href="data:,">b</a>', true, /^<a>a<\/a><a>b<\/a>$/],
  [`<iframe src="https://other.example/"></iframe><iframe src="${videoFrames}/../a"></iframe>`, true, /^$/],
  [frame.replace('<iframe', '<iframe srcdoc="x"'), true, /^<iframe src="\S+\/embed\/a" sandbox=/],
  [frame, false, /^<div class="youtube-consent">(?!.*embed\/a)/],
  [frame.replaceAll('"', "'"), false, /^$/],
])('%s, with consent %s', (content, youtube, html) => {
  expect(prepareArticleContent(content, { youtube, twitter: false })).toMatch(html);
});

test('a picture with a comma opens whole until the button back, and a broken anchor is taken as it is', async () => {
  // The zoom action and its address are separated by a comma in the attribute, so a comma within
  // the address must not cut it short.
  const address = `${servers.webSite}/img/avatar.jpg?a=1,2`;
  const anchors: string[] = [];
  // `%C3%A4` decodes to ä, but `100%` is no valid escape and decodeURIComponent would throw on it,
  // so that name has to arrive unchanged.
  const content = `<img src="${address}"><a href="#%C3%A4">a</a><a href="#100%">b</a>`;
  show(ArticleContent, { article: { content }, onAnchorClick: (name) => anchors.push(name) });
  for (const element of document.querySelectorAll<HTMLElement>('.article-content :is(img, a)'))
    element.click();
  flushSync();
  expect(anchors).toEqual(['ä', '100%']);
  expect(document.querySelector('dialog img')!.getAttribute('src')).toBe(address);
  mobileUtils.onAndroidBackButton();
  await expect.poll(() => document.querySelector('dialog')).toBeNull();
});

test('an article that the app has opened by itself is shared, not the map behind it', async () => {
  location.init({ articles: { ident: 'articles', getPluginUrl: (params) => `/articles/${params?.id}` } });
  const articleId = await findLeadId();
  // With this flag the view does not put its address into the URL on opening, so sharing has to do
  // it.
  show(ArticleView, { articleId, doNotDisplayUrl: true });
  await press('Share');
  expect(location.getURL()).toBe(`${servers.webSite}/articles/${articleId}`);
});

test('how many have clapped and commented is told as soon as it is known, and nothing before', async () => {
  // As long as the counts cannot be read, the button must stay empty rather than show a 0.
  await setFaults({ fault: 503, path: '/interactions' });
  show(ArticleView, { articleId: await findLeadId() });
  const comments = page.getByTitle('Comments');
  await expect.element(comments).toHaveTextContent(/^$/);
  const share = page.getByRole('button', { name: 'Share' });
  const readPlaces = () =>
    [comments, share].map((button) => Math.round(button.element().getBoundingClientRect().left));
  // Measured while the counts are still missing and compared once they are there; rounding ignores
  // fractions of a pixel. Nothing is pressed in between, so the view has to ask again by itself
  // after the fault is lifted.
  const places = readPlaces();
  await setFaults();
  await expect.element(page.getByRole('button', { name: /\d claps?$/ })).toBeVisible();
  await expect.element(comments).toHaveTextContent(/^\d+$/);
  expect(readPlaces(), 'whoever aims at a button does not clap').toEqual(places);
});

test('comments come five first, then page by page, and five again in another order', async () => {
  // Without a user the choice of order is not offered; it is expected further down, once one is
  // registered.
  store.remove('user');
  show(CommentsSection, { articleId: await findLeadId(), totalCount: 30 });
  await expect.poll(countComments).toBe(5);
  expect(document.querySelector('select')).toBeNull();

  await press('Load replies (3)');
  await expect.poll(countComments).toBe(8);
  await press('Hide replies');

  await setFaults({ fault: 500, path: '/articles/comments' });
  // The server already fails at this point, yet ten comments appear without an alert: the second
  // five were loaded with the first. Only the next press needs a request and shows the error, and
  // the retry brings the count to twenty.
  await press('Load more');
  expect([countComments(), document.querySelector('[role="alert"]')]).toEqual([10, null]);
  await press('Load more');
  await expect.element(page.getByRole('alert')).toBeVisible();
  await setFaults();
  await press('Retry');
  await expect.poll(countComments).toBe(20);

  await registerUser();
  // Another order starts the list afresh, so the twenty shown shrink to five.
  await page.getByRole('combobox').first().selectOptions('Date');
  await expect.poll(countComments).toBe(5);
});

test('where nobody can tell how many comments there are, they still come page by page', async () => {
  const lead = await findLeadId();
  // No total is passed, so the heading has to do without a number and the list has to find its end
  // by itself.
  const close = show(CommentsSection, { articleId: lead });
  await expect.poll(countComments).toBe(5);
  await expect.element(page.getByRole('heading', { name: 'Comments' })).toHaveTextContent(/^Comments$/);
  await press('Load more');
  await expect.poll(countComments).toBe(10);
  await press('Load more');
  await expect.poll(countComments).toBe(20);
  await close();

  // Of six consecutive ids exactly one leaves 5 when divided by 6, so the search cannot come up
  // empty; from a lead of 100 it picks 101. The sandbox gives such an article five comments, which
  // is why no further page may be offered.
  const withFive = [1, 2, 3, 4, 5, 6].map((slot) => lead + slot).find((id) => id % 6 === 5)!;
  show(CommentsSection, { articleId: withFive });
  await expect.poll(countComments).toBe(5);
  expect(page.getByRole('button', { name: 'Load more' }).query()).toBeNull();
});

test('a typed comment outlasts a failure and the pane, and can be reached as the sixth', async () => {
  await registerUser();
  const lead = await findLeadId();
  const articleId = [1, 2, 3, 4, 5, 6].map((slot) => lead + slot).find((id) => id % 6 === 5)!;
  const close = show(CommentsSection, { articleId, totalCount: 5 });
  await expect.poll(countComments).toBe(5);
  await page.getByRole('textbox').fill('<b>mine</b>');
  // The fault is set after the comments have loaded, so that only the sending fails.
  await setFaults({ fault: 500, path: '/articles/comments' });
  await press('Send');
  await expect.element(page.getByText('There was an error')).toBeVisible();
  await setFaults();
  await close();

  // The text is not typed again: the new form has to bring it back from the draft.
  show(CommentsSection, { articleId, totalCount: 5 });
  await expect.poll(countComments).toBe(5);
  await press('Send');
  await expect.element(page.getByRole('textbox')).toHaveValue('');
  // Five comments are on show already, so the new one is found only behind this button. Finding
  // the tags as text also proves that they are not rendered as markup.
  await press('Load more');
  await expect.element(page.getByText('<b>mine</b>')).toBeVisible();
});

test('nobody gets the comment that another user has left, who finds it again', async () => {
  const articleId = await findLeadId();
  const readForm = () => document.querySelector('textarea')?.value;
  const signInAs = (session: object) => {
    for (const [key, value] of Object.entries(session)) store.set(key as 'user', value as never);
  };
  await registerUser();
  // The session is copied before it is dropped, so the first user can come back later without
  // registering again.
  const first = { user: store.get('user'), userToken: store.get('userToken') };
  const close = show(CommentsSection, { articleId });
  await page.getByRole('textbox').fill('mine');
  // The session ends by itself.
  store.remove('user');
  await expect.poll(readForm).toBeUndefined();
  await registerUser();
  // The second user has to find an empty form, both in the section still mounted and in the one
  // opened afterwards.
  await expect.poll(readForm).toBe('');
  await close();
  show(CommentsSection, { articleId });
  expect(readForm()).toBe('');
  signInAs(first);
  await expect.poll(readForm).toBe('mine');
});

test('a comment that is on its way when its form is opened again is sent once', async () => {
  await registerUser();
  const articleId = await findLeadId();
  // A random text keeps comments left by other tests out of the count at the end.
  const text = crypto.randomUUID();
  const close = show(CommentsSection, { articleId });
  await page.getByRole('textbox').fill(text);
  // The post waits for this promise, which keeps it under way while the section is closed and
  // opened again.
  let answer = () => {};
  const isAnswered = new Promise<void>((done) => (answer = done));
  const request = globalThis.fetch;
  onTestFinished(() => void (globalThis.fetch = request));
  globalThis.fetch = async (address, options) => {
    // Reads are not held, so the reopened section can load its comments meanwhile.
    if (options?.method === 'POST') await isAnswered;
    return request(address, options);
  };
  await press('Send');
  await close();
  show(CommentsSection, { articleId });
  await expect.element(page.getByRole('textbox')).toHaveValue(text);
  // The disabled button is what prevents a second post while the first is unanswered.
  await expect.element(page.getByRole('button', { name: 'Send' })).toBeDisabled();
  answer();
  await expect.element(page.getByRole('textbox')).toHaveValue('');
  await expect.element(page.getByRole('status')).toHaveTextContent(/sent/);
  // Newest first, so the fresh comment is sought on the first page.
  const newest = await fetchComments(String(articleId), 0, { sortBy: 'created', sortOrder: 'desc' });
  expect(newest.filter((comment) => comment.text === text)).toHaveLength(1);
});

test('what is sent is what stands in the form, whatever another tab has sent from there', async () => {
  await registerUser();
  const articleId = await findLeadId();
  const text = crypto.randomUUID();
  show(CommentsSection, { articleId });
  await page.getByRole('textbox').fill(text);
  // Clears the stored drafts as another tab would after sending. The form must keep its text even
  // when the user is then set anew with the same data.
  storage.listKeys('commentDraft_').forEach(storage.remove);
  // As each confirmation of the session does.
  store.set('user', { ...store.get('user')! });
  await press('Send');
  await expect.element(page.getByRole('status')).toHaveTextContent(/sent/);
  const newest = await fetchComments(String(articleId), 0, { sortBy: 'created', sortOrder: 'desc' });
  expect(newest.map((comment) => comment.text)).toContain(text);
});

test('a comment whose arrival nobody has confirmed is not posted twice', async () => {
  await registerUser();
  const articleId = await findLeadId();
  const text = crypto.randomUUID();
  // The answer is cut off once, so the first call rejects although the server has stored the
  // comment. The second call has to yield that same comment, which the single match with its id
  // confirms.
  await setFaults({ fault: 'truncated', path: '/articles/comments', times: 1 });
  await expect(postComment(articleId, String(articleId), text)).rejects.toThrow();
  const { id } = await postComment(articleId, String(articleId), text);
  const newest = await fetchComments(String(articleId), 0, { sortBy: 'created', sortOrder: 'desc' });
  expect(newest.filter((comment) => comment.text === text)).toMatchObject([{ id }]);
});

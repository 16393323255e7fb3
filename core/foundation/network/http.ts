import { learnTime } from './accountClock';
import { addAuthParams, isOnServer } from './authParams';
import { testNetworkConnection } from './connection';
import { HttpError } from './errors';
import { lruCache } from './lruCache';
import { servers } from './servers';
import { readShape, type Shape } from './shape';
import { failWhenStalled, readBody, StallError } from './stalling';
import { store } from '../settings/store';
import { addQs, joinPath, qs, tsMinute, untilWindowMoves } from '../utils';

export type { Shape };

/** What the servers know the app by. */
export const acceptHeader = 'hvovcwtlxsy/goyg skkigi/2429hxy7lr3';

export interface HttpAnswer<Data = unknown> {
  /** 200 to 299, or 304. */
  status: number;
  /** The parsed value of a JSON body, the bytes when `binary` was asked for, else the text. */
  data: Data;
  /** When the server gave it, in ms by the device's clock: a kept answer is from before the request. */
  receivedAt: number;
}

export interface HttpOptions<Data = never> {
  /** What the answer must look like. One that doesn't fit fails like any other request, and is not kept. */
  shape?: Shape<Data>;
  /** Query values; those that may hold special characters are encoded by the caller. */
  qs?: Record<string, string | number | boolean | null | undefined>;
  /** GET answers are kept for a while unless this is false; `no-store` also passes by what the browser has kept. */
  cache?: boolean | 'no-store';
  /** How long the answer is kept, in ms; 5 minutes by default. */
  ttl?: number;
  /** Body of POST, PUT and PATCH: a form, or anything that JSON can hold. */
  data?: unknown;
  customHeaders?: Record<string, string>;
  abortSignal?: AbortSignal;
  /** `low` for what nobody waits for: on a poor line it would hold up all else. */
  priority?: RequestPriority;
  /** Goes on though its page is closed or loaded anew, but also once it was given up: an older one may come last. */
  outlastsPage?: boolean;
  binary?: boolean;
  /** Parses the body whatever its content type. */
  json?: boolean;
  /** A request under way that is taken in place of a new one. */
  ongoingFetchRequest?: Promise<Response>;
}

type Method = 'GET' | 'POST' | 'PUT' | 'PATCH' | 'DELETE' | 'HEAD';

interface StoredAnswer {
  status: number;
  body: string | ArrayBuffer;
  isJSON: boolean;
  receivedAt: number;
  expire: number;
}

/** Requests under way never expire: later callers join them. */
const answers = new lruCache<{ answer: Promise<StoredAnswer>; expire: number }>(50);

/** A longer body counts as an upload. */
const largestMessageLength = 100_000;

/** Browsers refuse requests that are to outlast their page where all of them together are some ten times as long. */
const largestLastingLength = 5000;

const decodeText = (bytes: ArrayBuffer) => new TextDecoder().decode(bytes);

/** The app's own units and pictures lie beside the page. */
const ownFile = /^\/?(v|img)\//;

/** Relative paths lead to the data node. */
const isOnBackEnd = (url: string) =>
  !/^https?:/i.test(url) || isOnServer(url, 'dataNode') || isOnServer(url, 'account');

/** The address as it is sent: relative paths lead to the data node, and the back end learns who asks. */
export function getURL(url: string): string {
  if (/^https?:/i.test(url)) return isOnBackEnd(url) ? addAuthParams(url) : url;
  return ownFile.test(url) ? url : addAuthParams(joinPath(servers.dataNode, url));
}

/** Escapes what an address can't hold; what the caller has escaped stays. */
function escapeURL(url: string): string {
  return encodeURI(url).replace(/%25(?=[\da-f]{2})/gi, '%');
}

/** Each caller reads for itself: it gets a value of its own, checked against its own shape. */
function readAnswer<Data>(
  { status, body, isJSON, receivedAt }: StoredAnswer,
  url: string,
  shape?: Shape<Data>,
): HttpAnswer<Data> {
  try {
    const data = isJSON && body ? (JSON.parse(body as string) as unknown) : body;
    return { status, data: shape ? readShape(shape, data) : (data as Data), receivedAt };
  } catch (error) {
    throw new HttpError(status, `Unable to read the answer of ${url}: ${(error as Error).message}`);
  }
}

/** A network's sign-in page says "200" to anything: nothing was saved, and it holds no data. */
function isForeignPage({ body }: StoredAnswer, method: Method, url: string): boolean {
  if (typeof body !== 'string' || !/^\s*<(!doctype )?html/i.test(body)) return false;
  // Other servers than our own may have pages to give.
  return method !== 'GET' || isOnBackEnd(url);
}

let tellOfRefusal = () => {};

/** Calls back when the back end takes the user for nobody whom it knows. */
export function onUnauthorized(listener: () => void): void {
  tellOfRefusal = listener;
}

function isAbort(error: unknown): boolean {
  return error instanceof Error && (error.name === 'AbortError' || /abort/i.test(error.message));
}

function start(
  method: Method,
  url: string,
  options: HttpOptions<unknown>,
  signal: AbortSignal,
): Promise<Response> {
  const { data, customHeaders, priority } = options;
  const cache = options.cache === 'no-store' ? options.cache : 'default';
  const headers: Record<string, string> = { ...customHeaders };
  if (!Object.keys(headers).some((name) => name.toLowerCase() === 'accept')) headers.Accept = acceptHeader;
  let body: BodyInit | undefined;
  if (data !== undefined && (method === 'POST' || method === 'PUT' || method === 'PATCH')) {
    const isForm = typeof FormData !== 'undefined' && data instanceof FormData;
    body = isForm ? data : JSON.stringify(data);
    if (!isForm) headers['Content-Type'] = 'application/json; charset=utf-8';
  }
  // Nothing comes back while a file goes out, however long that takes.
  const isUpload = body !== undefined && (typeof body !== 'string' || body.length > largestMessageLength);
  const keepalive = options.outlastsPage && !isUpload && String(body ?? '').length < largestLastingLength;
  const request: RequestInit = { method, headers, body, signal, priority, cache, keepalive };
  const sentAt = Date.now();
  const response = fetch(escapeURL(getURL(url)), request);
  // What a browser has kept tells of an earlier time.
  const isFresh = cache === 'no-store' || !['GET', 'HEAD'].includes(method);
  if (isFresh && isOnBackEnd(url))
    void response.then(
      (answer) => learnTime(answer.headers, sentAt),
      () => {},
    );
  return isUpload ? response : failWhenStalled(response);
}

async function receive(
  response: Response,
  url: string,
  options: HttpOptions<unknown>,
): Promise<StoredAnswer> {
  const { status } = response;
  // The message names the caller's address, which holds no token.
  if (!response.ok && status !== 304) {
    if (status === 401 && isOnBackEnd(url)) tellOfRefusal();
    const text = await readBody(response).then(decodeText, () => undefined);
    throw new HttpError(status, `Request failed for URL ${url}`, text);
  }
  const { binary = false, json = false, ttl = 5 * tsMinute } = options;
  const type = response.headers.get('content-type') ?? '';
  const receivedAt = Date.now();
  const isJSON = !binary && (json || type.includes('application/json'));
  // A page in place of data comes from a proxy or a network's sign-in, and will not be the answer for long.
  const expire = type.includes('text/html') && !isJSON ? 0 : receivedAt + ttl;
  try {
    const bytes = await readBody(response);
    return { status, body: binary ? bytes : decodeText(bytes), isJSON, receivedAt, expire };
  } catch (error) {
    if (isAbort(error) || error instanceof StallError) throw error;
    throw new HttpError(status, (error as Error).message);
  }
}

async function send(method: Method, url: string, options: HttpOptions<unknown>): Promise<StoredAnswer> {
  const { abortSignal, ongoingFetchRequest } = options;
  const connection = new AbortController();
  const abort = () => connection.abort();
  if (abortSignal?.aborted) abort();
  abortSignal?.addEventListener('abort', abort);
  try {
    const response = await (ongoingFetchRequest
      ? failWhenStalled(ongoingFetchRequest)
      : start(method, url, options, connection.signal));
    const answer = await receive(response, url, options);
    if (!isForeignPage(answer, method, url)) return answer;
    void testNetworkConnection();
    throw new HttpError(answer.status, `A page came in place of the answer of ${url}`);
  } catch (error) {
    if (error instanceof HttpError) throw error;
    abort();
    void testNetworkConnection();
    throw new HttpError(0, error instanceof Error ? error.message : String(error));
  } finally {
    abortSignal?.removeEventListener('abort', abort);
  }
}

async function request<Data>(
  method: Method,
  path: string,
  options: HttpOptions<Data> = {},
): Promise<HttpAnswer<Data>> {
  const query = options.qs && qs(options.qs);
  const url = query ? addQs(path, query) : path;
  if (method !== 'GET' || (options.cache ?? true) !== true) {
    return readAnswer(await send(method, url, options), url, options.shape);
  }

  const key = options.binary ? `binary ${url}` : url;
  const known = answers.get(key);
  const isJoined = !!known && known.expire > Date.now();
  const entry = isJoined ? known : { answer: send(method, url, options), expire: Infinity };
  answers.put(key, entry);
  let stored: StoredAnswer | undefined;
  try {
    stored = await entry.answer;
    entry.expire = stored.expire;
    if (isJoined) await untilWindowMoves();
    if (!isJoined || !options.abortSignal?.aborted) return readAnswer(stored, url, options.shape);
  } catch (error) {
    // Only what could be read is kept, so that trying again asks the server.
    if (answers.get(key) === entry) answers.remove(key);
    // Whoever sent it has lost interest; this caller has not. Or they took rubbish unread, which by now may be mended.
    const wasAborted = error instanceof HttpError && error.status === 0 && isAbort(error);
    if (!isJoined || !(wasAborted || stored) || options.abortSignal?.aborted) throw error;
    return request(method, path, options);
  }
  throw new HttpError(0, 'The request was aborted');
}

type Send = <Data = unknown>(url: string, options?: HttpOptions<Data>) => Promise<HttpAnswer<Data>>;

/** Each rejects with an `HttpError` only: status 0 when no answer came. */
export const get: Send = (url, options) => request('GET', url, options);
export const post: Send = (url, options) => request('POST', url, options);
export const put: Send = (url, options) => request('PUT', url, options);
export const patch: Send = (url, options) => request('PATCH', url, options);
export const del: Send = (url, options) => request('DELETE', url, options);
export const head: Send = (url, options) => request('HEAD', url, options);

/** Null when the source can't be opened. */
export function createEventSource(url: string, options?: EventSourceInit): EventSource | null {
  try {
    const source = new EventSource(getURL(url), options);
    source.addEventListener('error', () => {
      // The event itself leads to the full address, which holds the token.
      console.error(`EventSource error event for url=${url}, options=${JSON.stringify(options)}`);
    });
    return source;
  } catch (error) {
    console.error('Failed to create EventSource', error);
    return null;
  }
}

/** What one user was answered is not for the next. */
export function init(): void {
  store.on('userToken', () => answers.removeAll());
}

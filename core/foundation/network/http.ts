import { addAuthParams, isOnServer } from './authParams';
import { testNetworkConnection } from './connection';
import { HttpError } from './errors';
import { lruCache } from './lruCache';
import { servers } from './servers';
import { store } from '../settings/store';
import { addQs, joinPath, qs, tsMinute } from '../utils';

/** What the servers know the app by. */
export const acceptHeader = 'hvovcwtlxsy/goyg skkigi/2429hxy7lr3';

export interface HttpAnswer<Data = unknown> {
  /** 200 to 299, or 304. */
  status: number;
  /** The parsed value of a JSON body, the bytes when `binary` was asked for, else the text. */
  data: Data;
}

export interface HttpOptions {
  /** Query values; those that may hold special characters are encoded by the caller. */
  qs?: Record<string, string | number | boolean | null | undefined>;
  /** GET answers are kept for a while unless this is false. */
  cache?: boolean;
  /** How long the answer is kept, in ms; 5 minutes by default. */
  ttl?: number;
  /** Body of POST, PUT and PATCH: a form, or anything that JSON can hold. */
  data?: unknown;
  customHeaders?: Record<string, string>;
  abortSignal?: AbortSignal;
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
  expire: number;
}

const answers = new lruCache<StoredAnswer | Promise<HttpAnswer>>(50);

/** The app's own units and pictures lie beside the page. */
const ownFile = /^\/?(v|img)\//;

/** The address as it is sent: relative paths lead to the data node, and the back end learns who asks. */
export function getURL(url: string): string {
  if (/^https?:/i.test(url)) {
    return isOnServer(url, 'dataNode') || isOnServer(url, 'account') ? addAuthParams(url) : url;
  }
  return ownFile.test(url) ? url : addAuthParams(joinPath(servers.dataNode, url));
}

/** Escapes what an address can't hold; what the caller has escaped stays. */
function escapeURL(url: string): string {
  return encodeURI(url).replace(/%25(?=[\da-f]{2})/gi, '%');
}

function readAnswer<Data>({ status, body, isJSON }: StoredAnswer): HttpAnswer<Data> {
  const data = isJSON && body ? (JSON.parse(body as string) as unknown) : body;
  return { status, data: data as Data };
}

function isAbort(error: unknown): boolean {
  return error instanceof Error && (error.name === 'AbortError' || /abort/i.test(error.message));
}

function start(method: Method, url: string, options: HttpOptions): Promise<Response> {
  const { data, customHeaders, abortSignal } = options;
  const headers: Record<string, string> = { ...customHeaders };
  if (!Object.keys(headers).some((name) => name.toLowerCase() === 'accept')) headers.Accept = acceptHeader;
  let body: BodyInit | undefined;
  if (data !== undefined && (method === 'POST' || method === 'PUT' || method === 'PATCH')) {
    const isForm = typeof FormData !== 'undefined' && data instanceof FormData;
    body = isForm ? data : JSON.stringify(data);
    if (!isForm) headers['Content-Type'] = 'application/json; charset=utf-8';
  }
  return fetch(escapeURL(getURL(url)), { method, headers, body, signal: abortSignal });
}

async function receive(response: Response, url: string, options: HttpOptions): Promise<StoredAnswer> {
  const { status } = response;
  // The message names the caller's address, which holds no token.
  if (!response.ok && status !== 304) {
    const text = await response.text().catch(() => undefined);
    throw new HttpError(status, `Request failed for URL ${url}`, text);
  }
  const { binary = false, json = false, ttl = 5 * tsMinute } = options;
  const isJSON = !binary && (json || !!response.headers.get('content-type')?.includes('application/json'));
  try {
    const body = binary ? await response.arrayBuffer() : await response.text();
    return { status, body, isJSON, expire: Date.now() + ttl };
  } catch (error) {
    if (isAbort(error)) throw error;
    throw new HttpError(status, (error as Error).message);
  }
}

async function request<Data>(
  method: Method,
  path: string,
  options: HttpOptions = {},
): Promise<HttpAnswer<Data>> {
  const query = options.qs && qs(options.qs);
  const url = query ? addQs(path, query) : path;
  const key = options.binary ? `binary ${url}` : url;
  const isCached = method === 'GET' && options.cache !== false;
  const known = isCached ? answers.get(key) : undefined;
  if (known instanceof Promise) {
    try {
      const answer = (await known) as HttpAnswer<Data>;
      if (options.abortSignal?.aborted) throw new HttpError(0, 'The request was aborted');
      return answer;
    } catch (error) {
      // Whoever sent it has lost interest; this caller has not.
      const wasAborted = error instanceof HttpError && error.status === 0 && isAbort(error);
      if (!wasAborted || options.abortSignal?.aborted) throw error;
      return request(method, path, options);
    }
  }
  if (known) {
    if (known.expire > Date.now()) return readAnswer(known);
    answers.remove(key);
  }

  const pending: Promise<HttpAnswer<Data>> = send<Data>(method, url, options, (answer) => {
    // A cleared cache must not get an answer for the former user.
    if (isCached && answers.get(key) === pending) answers.put(key, answer);
  }).catch((error: unknown) => {
    if (isCached && answers.get(key) === pending) answers.remove(key);
    throw error;
  });
  if (isCached) answers.put(key, pending);
  return pending;
}

async function send<Data>(
  method: Method,
  url: string,
  options: HttpOptions,
  keep: (answer: StoredAnswer) => void,
): Promise<HttpAnswer<Data>> {
  try {
    const response = await (options.ongoingFetchRequest ?? start(method, url, options));
    const stored = await receive(response, url, options);
    try {
      const answer = readAnswer<Data>(stored);
      keep(stored);
      return answer;
    } catch (error) {
      throw new HttpError(stored.status, (error as Error).message);
    }
  } catch (error) {
    if (error instanceof HttpError) throw error;
    void testNetworkConnection();
    throw new HttpError(0, error instanceof Error ? error.message : String(error));
  }
}

type Send = <Data = unknown>(url: string, options?: HttpOptions) => Promise<HttpAnswer<Data>>;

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

/*
 * Reports errors of the running page to the data node. `init` hooks up three sources: uncaught
 * errors, rejected promises and the app's own error event. Each handler passes `report` a function
 * that describes the error; `report` decides whether to send, counts repeats, adds the state of
 * the app, and posts the text that `toJson` has masked. The counters and the phase live in this
 * module for as long as the page does.
 */
import { appServices } from '../page/appServices';
import { broadcast } from '../events/broadcast';
import { HttpError, type CustomErrorDetail } from '../network/errors';
import { describeRecentEmits } from '../events/Evented';
import { showWebGLContextFailure } from '../page/isWebGLSupported';
import { device, platform, target, version } from '../page/rootScope';
import { servers } from '../network/servers';
import { store } from '../settings/store';
import { tsMinute } from '../utils';

type ErrorType = 'error' | 'unhandledRejection' | 'customLogError';

export interface ErrorReport {
  errorID: string;
  overlay: string;
  runningPhase: string;
  timestamp: number;
  runningMinutes: number;
  type: ErrorType;
  msg: string;
  /** How often the same was seen before in this run. */
  repeated?: number;
  url: string;
  latestBcast?: string;
  network?: NetworkInformation;
  [field: string]: unknown;
}

export interface NetworkInformation {
  downlink?: number;
  downlinkMax?: number;
  effectiveType?: string;
  rtt?: number;
  saveData?: boolean;
  type?: string;
}

const mostErrors = 1000;
const mostRepeats = 50;
const networkFields = ['downlink', 'downlinkMax', 'effectiveType', 'rtt', 'saveData', 'type'] as const;

/** Every report that was sent in this run. */
export const sentErrors: ErrorReport[] = [];

/**
 * Keyed by the slug of a message's first 20 characters, so longer messages that begin alike share
 * one count.
 */
const repeats = new Map<string, number>();
let startedAt = 0;
let phase = '1_loading';
let errorCount = 0;
let isSuspended = false;

/**
 * Copies field by field because the browser's object has its values as inherited getters, which
 * `JSON.stringify` skips. Yields undefined where the browser has no such object.
 */
export function getNetworkInformation(): NetworkInformation | undefined {
  const { connection } = navigator as { connection?: NetworkInformation };
  return connection && Object.fromEntries(networkFields.map((name) => [name, connection[name]]));
}

/** For the rest of the run: what an external plugin does wrong is not the app's. */
export function suspendErrorLogging(): void {
  isSuspended = true;
}

/**
 * Cuts before it cleans, so the slug may be shorter than `length`: "Can't read x_1" becomes
 * "cant-read-x-1".
 */
function toSlug(text: string, length: number): string {
  return text
    .slice(0, length)
    .toLowerCase()
    .replace(/[^\w\s-]/g, '')
    .replace(/[\s_-]+/g, '-')
    .replace(/^-|-$/g, '');
}

const secretKeys = ['userToken', 'authHash'] as const;
/**
 * Tested against whole property names. It has no `g` flag, with which `test` would remember its
 * position between calls.
 */
const secretNames = /^(token2?|userToken|authHash|password\w*)$/i;
/**
 * Keeps the name and the separator: "token=abc123&x=1" becomes "token=***&x=1".
 */
const secretInText = /\b(token2?|userToken|authHash)([\\"']*\s*[=:/]\s*[\\"']*)[^\s"'\\&,}]+/gi;

function hideSecrets(text: string): string {
  let hidden = text.replace(secretInText, '$1$2***');
  for (const key of secretKeys) {
    const secret = store.get(key);
    // Masks the stored value also where no name stands beside it. The check matters: replacing an
    // empty string would put the stars between all characters.
    if (secret) hidden = hidden.replaceAll(secret, '***');
  }
  return hidden;
}

/** Errors and their data may hold anything: secrets, and records that hold themselves. */
function toJson(report: ErrorReport): string {
  const ancestors: unknown[] = [];
  // Has to be a `function`, since `this` is the object that holds the value.
  return JSON.stringify(report, function (this: unknown, name, value: unknown) {
    if (typeof value === 'string') return secretNames.test(name) ? '***' : hideSecrets(value);
    if (typeof value !== 'object' || value === null) return value;
    // Drops finished branches until the holder is on top. An object that two siblings share is
    // therefore written twice, and only one inside itself is marked circular.
    while (ancestors.length && ancestors.at(-1) !== this) ancestors.pop();
    if (ancestors.includes(value)) return '[circular]';
    ancestors.push(value);
    return value;
  });
}

async function report(
  type: ErrorType,
  describe: () => { msg?: string; fields: Record<string, unknown> },
  cause?: unknown,
): Promise<void> {
  if (window.self !== window.top || isSuspended) return;
  // Counts before the checks below, so errors that they drop use up the limit as well.
  errorCount += 1;
  if (errorCount > mostErrors) return;
  if (cause instanceof HttpError && cause.status === 0) return;
  if (!store.get('connection') || /UCBrowser/i.test(navigator.userAgent)) return;
  try {
    // Runs before the first `await`, thus still during the event; later, `preventDefault` in
    // `parseMapLibraryError` would come too late.
    const { msg, fields } = describe();
    if (!msg) return;
    const key = toSlug(msg, 20);
    const repeated = repeats.get(key) ?? 0;
    repeats.set(key, repeated + 1);
    // Lets through counts 0, 10, 20, 30, 40 and 50: the first sighting, the 11th, and so on to the
    // 51st.
    if (repeated % 10 || repeated > mostRepeats) return;

    const timestamp = Date.now();
    // `fields` comes last, so a handler's field replaces a standard one of the same name.
    // Undefined fields vanish from the JSON.
    const body: ErrorReport = {
      errorID: toSlug(msg, 60),
      overlay: store.get('overlay'),
      runningPhase: document.hidden ? 'documentIsHidden' : phase,
      timestamp,
      runningMinutes: Math.round((timestamp - startedAt) / tsMinute),
      type,
      msg: repeated ? `${msg} (repeated)` : msg,
      repeated: repeated || undefined,
      url: location.href,
      ver: version,
      target,
      platform,
      device,
      latestBcast: describeRecentEmits(timestamp),
      network: getNetworkInformation(),
      ...fields,
    };
    const text = toJson(body);
    await fetch(`${servers.dataNode}/ruzevor/errors`, {
      method: 'POST',
      headers: { 'Content-Type': 'application/json; charset=utf-8' },
      body: text,
    });
    // Parsed from the sent text, so the kept copy is masked too and does not hold on to live
    // objects.
    sentErrors.push(JSON.parse(text) as ErrorReport);
  } catch (error) {
    // Caught here, so a failed report does not become a rejection of its own.
    console.error('onError handler, that should handle 7 report errors, failed as well...', error);
  }
}

const lastPart = (address: unknown) =>
  typeof address === 'string' ? address.slice(address.lastIndexOf('/') + 1) : undefined;

/** The map engine's errors carry a JSON text as their message. */
export function parseMapLibraryError(
  event: ErrorEvent,
): { message: string; extra: Record<string, unknown> } | undefined {
  let parsed: { message?: string; statusMessage?: string; type?: string };
  try {
    parsed = JSON.parse((event.error as Error).message) as typeof parsed;
  } catch {
    return undefined;
  }
  // The text may be valid JSON and still be `null`, which can't be destructured.
  const { message, statusMessage, type } = parsed ?? {};
  if (!message) return undefined;
  const extra: Record<string, unknown> = { statusMessage, type };
  if (/webgl/i.test(message)) {
    const isCreation = type === 'webglcontextcreationerror';
    extra.webglVersion = isCreation ? 'unknown' : appServices.getGpuContext();
    if (isCreation) {
      showWebGLContextFailure(message);
      event.preventDefault();
    }
  }
  return { message, extra };
}

function onError(event: ErrorEvent): void {
  if (event.message?.startsWith('ResizeObserver loop')) return;
  void report('error', () => {
    const script = lastPart(event.filename);
    // The word boundary admits "tessera.js" but not "tesseract.js".
    const isMap = /^tessera\b/.test(script ?? '');
    const mapError = isMap ? parseMapLibraryError(event) : undefined;
    const fields = {
      script,
      line: event.lineno,
      col: event.colno,
      stack: (event.error as Error | undefined)?.stack,
      ...(isMap && { module: 'tessera', extra: mapError?.extra }),
    };
    return { msg: mapError?.message ?? event.message, fields };
  });
}

function onRejection({ reason }: PromiseRejectionEvent): void {
  // Other rejections are failures that the app knows.
  if (!(reason instanceof ReferenceError)) return;
  // Engines name the place differently; where they give none, the fields stay undefined.
  const place = reason as ReferenceError & Record<string, unknown>;
  const fields = {
    script: lastPart(place.sourceURL ?? place.fileName),
    line: place.line ?? place.lineNumber,
    col: place.column ?? place.columnNumber,
    stack: reason.stack,
  };
  void report('unhandledRejection', () => ({ msg: reason.message, fields }));
}

function onCustomError({ detail }: CustomEvent<CustomErrorDetail>): void {
  const { moduleName, msg, errorObject, additionalInfo } = detail;
  const isObject = typeof errorObject === 'object' && errorObject !== null;
  // `false` marks an object without a stack; undefined means that no object came.
  const stack = isObject ? ((errorObject as Error).stack ?? false) : undefined;
  void report(
    'customLogError',
    () => ({ msg, fields: { module: moduleName, stack, ...additionalInfo } }),
    errorObject,
  );
}

export function init(): void {
  // Without this, `runningMinutes` would count from 1970.
  startedAt = Date.now();
  addEventListener('error', onError);
  addEventListener('unhandledrejection', onRejection);
  document.addEventListener('kovraCustomError', onCustomError);
  broadcast.once('dependenciesResolved', () => (phase = '2_dependenciesResolved'));
  broadcast.once('redrawFinished', () => (phase = '3_redrawFinished'));
}

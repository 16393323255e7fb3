/*
 * Turns page visits, events and changes of map parameters into paths and reports them through `ga`
 * as far as the consent allows. While the consent is pending, paths are only noted in `pages`,
 * apart from the allowed ones; an agreement sends what was noted, and after a refusal new visits
 * are dropped. `init` reads the consent before it logs the version, since that visit is subject to
 * it, too.
 */
import { broadcast } from '../events/broadcast';
import type { ParamsTrigger, RenderParams } from '../events/busEvents';
import * as ga from './ga';
import { logIdb } from '../collections/idbInstances';
import { version } from '../page/rootScope';
import { store } from '../settings/store';
import { tsDay, untilWindowMoves, wait } from '../utils';

type Consent = 'analytics' | 'rejected' | 'pending';

/** The consent dialog is counted before the user has answered it. */
const allowedPages = new Set(['plugin/consent']);
const loggedParams = ['path', 'isolinesType', 'overlay', 'product', 'level'] as const;

/** Whether each page of this run was sent, in the order of their visits. */
const pages = new Map<string, boolean>();
const lastValues = new Map<string, string>();

let consent: Consent = 'pending';

function readConsent(): Consent {
  const record = store.get('consent');
  if (!record) return 'pending';
  return record.analytics ? 'analytics' : 'rejected';
}

async function countPage(path: string): Promise<void> {
  const count = (await logIdb.get<number>(path)) ?? 0;
  await logIdb.put(path, count + 1);
}

async function send(path: string): Promise<void> {
  await wait(100);
  await untilWindowMoves();
  ga.pageview(path);
  // Read after the waits and set with no await in between, so of two sends of one path under way
  // only the first counts it.
  const isNew = !pages.get(path);
  pages.set(path, true);
  // The database reports its own failures.
  if (isNew && !/^(storyE|e)vent/.test(path)) countPage(path).catch(() => {});
}

/** Notes a visit, and sends it as far as the user agrees. */
export function logPage(page: string, detail = ''): void {
  const path = `${page}/${detail}`;
  if (consent === 'analytics' || (consent === 'pending' && allowedPages.has(path))) void send(path);
  else if (consent === 'pending' && !pages.has(path)) pages.set(path, false);
}

export function logEvent(name: string, detail?: string): void {
  logPage('events', detail ? `${name}/${detail}` : name);
}

function logParams(params: RenderParams, trigger?: ParamsTrigger): void {
  const name = loggedParams.find((logged) => logged === trigger);
  if (!name) return;
  // Whole days from now: a time 40 hours ahead is about 1.67 days and gives `2d`.
  const days = Math.round((Number(store.get('timestamp')) - Date.now()) / tsDay);
  const value = name === 'path' ? `${days}d` : params[name];
  if (!value || value === lastValues.get(name)) return;
  lastValues.set(name, value);
  logPage(name, value);
}

export function init(): void {
  consent = readConsent();
  store.on('consent', (record) => {
    consent = record?.analytics ? 'analytics' : 'rejected';
    // Pages sent before go out again, too, but are not counted twice. Each send waits before it
    // touches the map, so this loop runs undisturbed.
    if (consent === 'analytics') for (const path of pages.keys()) void send(path);
  });
  broadcast.on('paramsChanged', logParams);
  logPage('version', version);
}

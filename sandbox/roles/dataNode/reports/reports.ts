/*
 * Collects page hits and errors in two lists in memory and hands them back on request. Writing
 * answers 204 without a body; reading passes through `requireOwnOrigin` first.
 */
import { requireOwnOrigin } from '../../../server/origins';
import { takeUpTo, type Role, type SandboxRequest } from '../../../server/routes';

const longestList = 1000;
const largestReportBytes = 32 * 1024;

/** Page hits and error reports of the app. Reading them back (GET) is for tests and for trying things by hand. */
export const reports: Role = ({ now }) => {
  const hits: Record<string, unknown>[] = [];
  const errors: unknown[] = [];

  const keep = (list: unknown[], entry: unknown) => {
    list.push(entry);
    // One entry comes in at a time, so dropping one is enough to stay at 1000.
    if (list.length > longestList) list.shift();
  };

  // Bound to the list itself, not to a copy, so a handler made at the start shows later entries
  // too.
  const list = (entries: unknown[]) => (request: SandboxRequest) => {
    requireOwnOrigin(request.headers);
    return { body: entries };
  };

  const keepHit = (request: SandboxRequest) => {
    // If a query repeats a name, its last value is the one kept.
    keep(hits, { code: request.params.code, receivedAt: now(), ...Object.fromEntries(request.query) });
    return { status: 204 };
  };

  return {
    'HEAD /ruzevor/ga/:code': keepHit,
    'GET /ruzevor/ga': list(hits),
    'POST /ruzevor/errors': takeUpTo(largestReportBytes, ({ json }) => {
      keep(errors, json());
      return { status: 204 };
    }),
    'GET /ruzevor/errors': list(errors),
  };
};

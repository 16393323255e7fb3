import { RequestError } from './routes';

/**
 * How an answer goes wrong. `cut off` ends the connection half-way, `truncated` ends the body early but cleanly,
 * `twice` does what was asked two times.
 */
export type FaultKind =
  'slow' | 'cut off' | 'truncated' | 'nonsense' | 'twice' | 401 | 403 | 404 | 429 | 500 | 503;

export interface Fault {
  fault: FaultKind;
  /** The role concerned, such as `data-node`; all of them without it. */
  role?: string;
  /** A part of the path with its query, where `*` stands for any text; every path without it. */
  path?: string;
  /** Waits this long before the answer; 3 seconds for `slow` if not given. */
  delayMs?: number;
  /** The fault ends by itself after so many requests. */
  times?: number;
  /** Who set it: new faults replace only those of the same scope, so that tests can run side by side. */
  scope?: string;
}

const kinds: FaultKind[] = [
  'slow',
  'cut off',
  'truncated',
  'nonsense',
  'twice',
  401,
  403,
  404,
  429,
  500,
  503,
];

function matches(path: string, pattern: string): boolean {
  let from = 0;
  return pattern.split('*').every((part) => {
    const index = path.indexOf(part, from);
    from = index + part.length;
    return index >= 0;
  });
}

export interface SandboxControl {
  now: () => number;
  /** Finds the fault of a request and counts it. */
  takeFault: (role: string, path: string) => Fault | undefined;
  /** What `/sandbox/control` answers. */
  readState: () => { now: string; frozen: boolean; faults: Fault[] };
  /** Takes over what a request to `/sandbox/control` sets. */
  change: (wish: unknown) => void;
}

/** The switches of one sandbox: its clock and its faults. */
export function createControl(): SandboxControl {
  let frozenAt: number | null = null;
  let faults: Fault[] = [];

  function readClock(value: unknown): number | null {
    if (value === null) return null;
    const time = typeof value === 'string' || typeof value === 'number' ? new Date(value).getTime() : NaN;
    if (Number.isNaN(time)) {
      throw new RequestError(
        400,
        'control: expected "clock" as a date, milliseconds or null (the real clock)',
      );
    }
    return time;
  }

  function readFaults(value: unknown, scope?: string): Fault[] {
    if (!Array.isArray(value)) throw new RequestError(400, 'control: expected "faults" as a list');
    return value.map((entry: Partial<Fault> | null) => {
      if (!entry?.fault || !kinds.includes(entry.fault)) {
        throw new RequestError(400, `control: expected "fault" as one of ${kinds.join(', ')}`);
      }
      return { ...entry, fault: entry.fault, scope };
    });
  }

  return {
    now: () => frozenAt ?? Date.now(),
    takeFault(role, path) {
      const fault = faults.find(
        (entry) => (!entry.role || entry.role === role) && (!entry.path || matches(path, entry.path)),
      );
      if (fault?.times !== undefined && --fault.times <= 0) {
        faults = faults.filter((entry) => entry !== fault);
      }
      return fault;
    },
    readState() {
      return {
        now: new Date(frozenAt ?? Date.now()).toISOString(),
        frozen: frozenAt !== null,
        faults,
      };
    },
    change(wish) {
      if (typeof wish !== 'object' || wish === null) {
        throw new RequestError(400, 'control: expected {"clock": ..., "faults": [...]}');
      }
      const scope = 'scope' in wish ? String(wish.scope) : undefined;
      const next = {
        clock: 'clock' in wish ? readClock(wish.clock) : frozenAt,
        faults:
          'faults' in wish
            ? [...faults.filter((fault) => fault.scope !== scope), ...readFaults(wish.faults, scope)]
            : faults,
      };
      frozenAt = next.clock;
      faults = next.faults;
    },
  };
}

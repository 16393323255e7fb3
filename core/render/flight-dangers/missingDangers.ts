import { layers } from '../../catalogue/layers';
import { appServices } from '../../foundation/page/appServices';
import { store } from '../../foundation/settings/store';
import * as trans from '../../foundation/texts/trans';
import { emitter, longestStandInMs } from '../control/renderUtils';

const names = {
  flightDangers: 'THUNDER',
  flightDangersTurbulence: 'TURBULENCE',
  flightDangersIcing: 'ICING2',
} as const;

export type DangerIdent = keyof typeof names;

const idents = Object.keys(names) as DangerIdent[];
/** The dangers that are still to come, by who draws them. */
const awaited = new Map<object, DangerIdent>();
const failingSince = new Map<DangerIdent, number>();
/** Those that have failed for too long. */
let overdue: DangerIdent[] = [];
let message: ReturnType<typeof appServices.displayTopMessage>;

/** Without a word, the dangers that are there would pass for all there are. */
function tell(missing: DangerIdent[]): void {
  if (missing.length === overdue.length) return;
  overdue = missing;
  if (missing.length) {
    const list = missing.map((ident) => trans.t[names[ident]]).join(', ');
    const html = trans.writeLabel(list) + trans.t.LOAD_FAILED;
    message = appServices.displayTopMessage({
      type: 'warning',
      html,
      onclose({ ev }) {
        if (ev || overdue !== missing) return;
        // Another message has taken its place, and has some time to be read.
        overdue = [];
        failingSince.clear();
      },
    });
  } else {
    void message?.then((banner) => banner.close());
  }
}

const isAwaited = (ident: DangerIdent) => [...awaited.values()].includes(ident);

/** Mostly the answer after a failure is a better one. Another hour does not begin the wait anew. */
function noteFailure(url: string): void {
  const ident = idents.find((ident) => isAwaited(ident) && url.includes(`/${layers[ident].filename}-`));
  // While the app is offline, its own banner says so.
  if (!ident || !store.get('connection')) return;
  const since = failingSince.get(ident) ?? performance.now();
  failingSince.set(ident, since);
  if (performance.now() - since < longestStandInMs) return;
  tell(idents.filter((other) => other === ident || overdue.includes(other)));
}

emitter.on('tileFailed', noteFailure);

/** Whoever draws a danger tells whether some of its data are still to come: those that stay away are named to the user. */
export function setAwaited(drawer: object, ident: DangerIdent, isLoading: boolean): void {
  if (isLoading) awaited.set(drawer, ident);
  else awaited.delete(drawer);
  if (!isAwaited(ident)) failingSince.delete(ident);
  // Whoever leaves the layer gives up all of them, one after the other.
  queueMicrotask(() => tell(overdue.filter(isAwaited)));
}

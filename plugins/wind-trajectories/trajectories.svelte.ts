import { topMessage, trans, type LatLon, type Window } from '@kovraCore';
import { NewestRun } from '../shared/state/latest-load/index';
import {
  fetchTrajectories,
  isComplete,
  type TrajectoryPath,
  type TrajectoryRequest,
} from './fetchTrajectories';

const messageMs = 15_000;

class Trajectories {
  start = $state.raw<LatLon>();
  paths = $state.raw<TrajectoryPath[]>([]);
  status = $state<'idle' | 'loading' | 'failed'>('idle');
  readonly #requests = new NewestRun();
  #message?: Promise<Window>;

  async compute(request: TrajectoryRequest): Promise<void> {
    this.stop();
    const signal = this.#requests.start();
    this.status = 'loading';
    const paths = await fetchTrajectories(request, signal).catch(() => undefined);
    if (signal.aborted) return;
    this.paths = paths ?? [];
    this.status = paths ? 'idle' : 'failed';
    if (paths && isComplete(paths, request)) return;
    const html = paths ? trans.t.TRAJECTORIES_INCOMPLETE_DATA : trans.t.TRAJECTORIES_FETCH_ERROR;
    this.#message = topMessage.displayTopMessage({ type: 'error', html, timeout: messageMs });
  }

  /** Drops the request under way, and the message about the last one. */
  stop(): void {
    this.#requests.cancel();
    void this.#message?.then((banner) => banner.close());
    this.#message = undefined;
    this.status = 'idle';
  }

  reset(): void {
    this.stop();
    this.paths = [];
  }
}

/** Outlasts the panel: opened without a place, it shows what it showed. */
export const trajectories = new Trajectories();

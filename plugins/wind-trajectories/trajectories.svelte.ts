import {
  askPatiently,
  getChosenTime,
  getForecastTime,
  renderUtils,
  store,
  topMessage,
  trans,
  type LatLon,
  type Window,
} from '@kovraCore';
import { NewestRun, type Retryable } from '../shared/state/latest-load/index';
import {
  fetchTrajectories,
  isComplete,
  type TrajectoryPath,
  type TrajectoryRequest,
} from './fetchTrajectories';

const messageMs = 15_000;

/** They differ in no more than the hour. */
const isAlike = (former: TrajectoryRequest | undefined, next: TrajectoryRequest) =>
  former?.coords === next.coords &&
  former.product === next.product &&
  former.duration === next.duration &&
  former.levels.join() === next.levels.join();

class Trajectories implements Retryable {
  start = $state.raw<LatLon>();
  paths = $state.raw<TrajectoryPath[]>([]);
  status = $state<'idle' | 'loading' | 'failed'>('idle');
  isAsking = $state(false);
  /** Those of a newer run can't be had yet. */
  isOutdated = $state(false);
  readonly #requests = new NewestRun();
  #request?: TrajectoryRequest;
  /** Nobody has chosen the hour from which they begin. */
  #isOfPresent = false;
  #message?: Promise<Window>;
  /** Takes what shows away; set while something else is asked for. */
  #leaving?: ReturnType<typeof setTimeout>;

  async compute(request: TrajectoryRequest): Promise<void> {
    const wasOfPresent = this.#isOfPresent;
    const present = getForecastTime();
    // A picture of the radar has an hour of its own.
    this.#isOfPresent =
      getChosenTime() === null &&
      [present, store.get('calendar')?.getStep(present)].includes(request.startTime);
    if (!this.#leaving && this.paths.length && isAlike(this.#request, request)) {
      if (wasOfPresent && this.#isOfPresent) return this.renew(request);
      // As when the panel opens again. Gaps are told anew.
      const isSameHour = this.#request!.startTime === request.startTime;
      if (isSameHour && isComplete(this.paths, request)) return this.renew();
    }
    this.stop();
    this.#request = request;
    this.status = 'loading';
    this.#leaving ??= setTimeout(() => (this.paths = []), renderUtils.longestStandInMs);
    await this.#load(request);
  }

  /** Asks once more for what has failed. */
  readonly retry = async (): Promise<void> => {
    if (this.isAsking) return;
    if (this.status === 'failed') await this.#load(this.#request!);
    else if (this.isOutdated) await this.renew();
  };

  /** For a newer run of the model, or a later present: what shows stays until its winds are there. */
  readonly renew = async (request = this.#request): Promise<void> => {
    const isKnown = request === this.#request;
    if (!request || !this.paths.length || (isKnown && this.isAsking)) return;
    this.#request = request;
    const signal = this.#requests.start();
    this.isAsking = true;
    const tellAge = () => void (this.isOutdated ||= !signal.aborted);
    // Those of another hour tell it once they have stood in for long enough.
    const timer = isKnown ? undefined : setTimeout(tellAge, renderUtils.longestStandInMs);
    const ask = () =>
      fetchTrajectories(request, signal).catch((error: unknown) => {
        tellAge();
        throw error;
      });
    const paths = await askPatiently(ask, signal).catch(() => undefined);
    clearTimeout(timer);
    if (signal.aborted) return;
    this.isAsking = false;
    if (!paths) return;
    this.paths = paths;
    this.isOutdated = false;
  };

  async #load(request: TrajectoryRequest): Promise<void> {
    const signal = this.#requests.start();
    this.isAsking = true;
    const paths = await fetchTrajectories(request, signal).catch(() => undefined);
    if (signal.aborted) return;
    clearTimeout(this.#leaving);
    this.#leaving = undefined;
    this.isAsking = false;
    // That has been told.
    if (!paths && this.status === 'failed') return;
    this.#closeMessage();
    this.paths = paths ?? [];
    this.status = paths ? 'idle' : 'failed';
    if (paths && isComplete(paths, request)) return;
    const html = paths ? trans.t.TRAJECTORIES_INCOMPLETE_DATA : trans.t.TRAJECTORIES_FETCH_ERROR;
    this.#message = topMessage.displayTopMessage({ type: 'error', html, timeout: messageMs });
  }

  /** Drops the request under way, and the message about the last one. */
  stop(): void {
    this.#requests.cancel();
    this.#closeMessage();
    this.status = 'idle';
    this.isAsking = this.isOutdated = false;
  }

  #closeMessage(): void {
    void this.#message?.then((banner) => banner.close());
    this.#message = undefined;
  }

  reset(): void {
    this.stop();
    this.paths = [];
  }
}

/** Outlasts the panel: opened without a place, it shows what it showed. */
export const trajectories = new Trajectories();

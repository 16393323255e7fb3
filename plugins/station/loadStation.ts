import { errors, fetch, http, isFinalStatus, lifetimes, trans, utils, whenOld } from '@kovraCore';
import { listComparedModels, loadCompareForecasts } from './compare/loadCompareForecasts';
import { pane, type StationIdent } from './pane.svelte';
import {
  duplicateShape,
  observationShape,
  pollShape,
  type DuplicateResponse,
  type ObservationResponse,
} from './record/ObservationResponse';
import { dailyPrecipSums } from './record/precipitation';
import { lastTimestamp } from './record/series';
import { enhanceMetarWithSynop, mergePolledObservation } from './record/stitching';

const days = 10;
const updateNoticeMs = 3000;

/** `pws-f-12` is the station `f-12` of the kind `pws`; a bare code is an airport's or a synoptic station's. */
export function parseStationId(text: string): StationIdent {
  const [, type, id] = /^(\S+?)-(.+)$/.exec(text) ?? [];
  return type && id ? { type, id } : { type: text.length === 4 ? 'ad' : 'wmo', id: text };
}

function describeFailure(status: number, id: string): string {
  const { t } = trans;
  const texts: Record<number, string> = {
    // An answer that came but makes no sense.
    200: t.STATION_LOADING_ERROR_500,
    204: t.STATION_LOADING_ERROR_204,
    400: t.STATION_LOADING_ERROR_400,
    404: t.STATION_LOADING_ERROR_400,
    500: t.STATION_LOADING_ERROR_500,
  };
  return utils.templateHtml(texts[status] ?? t.STATION_LOADING_ERROR_XXX, { id, status });
}

/** Follows one station from its first load until it is stopped; nothing that arrives later has any effect. */
class StationFeed {
  private readonly life = new AbortController();
  private pollRequest: AbortController | undefined;
  private forecastRequests: AbortController | undefined;
  private stopRenewing: (() => void) | undefined;
  private noticeTimer: ReturnType<typeof setTimeout> | undefined;
  /** As the server told it, without what the duplicate adds. */
  private record: ObservationResponse | undefined;
  private duplicate: DuplicateResponse | undefined;
  /** When the record, its duplicate and the forecasts beside it were asked for; 0 for what could not be had. */
  private readonly askedAt = { record: 0, duplicate: 0, forecasts: 0 };
  private isFirstLoad = true;

  constructor(
    private readonly station: StationIdent,
    private readonly onLoaded: (record: ObservationResponse, isFirstLoad: boolean) => void,
  ) {}

  async start(): Promise<void> {
    pane.loadingObservation = true;
    try {
      await this.loadRecord();
    } catch (error) {
      if (this.life.signal.aborted) return;
      const status = error instanceof errors.HttpError ? error.status : 0;
      if (![204, 400, 404].includes(status)) this.report(error);
      pane.observation = null;
      pane.loadingObservation = false;
      pane.errorText = describeFailure(status, this.station.id);
    } finally {
      this.isFirstLoad = false;
    }
  }

  /** For a station that could not be had. */
  async retry(): Promise<void> {
    if (!this.record && !pane.loadingObservation) await this.start();
  }

  stop(): void {
    for (const requests of [this.life, this.pollRequest, this.forecastRequests]) requests?.abort();
    this.stopRenewing?.();
    clearTimeout(this.noticeTimer);
    pane.observationUpdated = pane.haveForecastsFailed = false;
    pane.loadingModels = [];
  }

  /** Outside the comparison there are none. */
  refreshForecasts(): void {
    this.forecastRequests?.abort();
    const place = pane.stationDisplay === 'compare' && this.record?.header;
    const models = place ? listComparedModels(place) : [];
    let shown = (pane.multipleForecasts ?? []).filter(({ product }) => models.includes(product));
    pane.multipleForecasts = place ? shown : null;
    pane.loadingModels = models;
    pane.haveForecastsFailed = false;
    if (!place) return;
    this.askedAt.forecasts = Date.now();
    const { signal } = (this.forecastRequests = new AbortController());
    loadCompareForecasts(models, days, place, signal, (model, forecast) => {
      if (forecast) {
        const others = shown.filter(({ product }) => product !== model);
        shown = [...others, forecast].toSorted(
          (a, b) => models.indexOf(a.product) - models.indexOf(b.product),
        );
        pane.multipleForecasts = shown;
      }
      pane.loadingModels = pane.loadingModels.filter((product) => product !== model);
      pane.haveForecastsFailed = !shown.length && !pane.loadingModels.length;
    });
  }

  private async get<Data>(
    { type, id }: StationIdent,
    days: number,
    options: http.HttpOptions<Data>,
  ): Promise<Data> {
    // No escaping keeps these from leading out of their place in the path.
    if ([type, id].some((part) => /^\.{0,2}$/.test(part))) throw new errors.HttpError(400, 'Invalid station');
    const { abortSignal = this.life.signal } = options;
    const { data } = await http.get(fetch.getObservationsUrl(type, id, days), { ...options, abortSignal });
    abortSignal.throwIfAborted();
    return data;
  }

  private async loadRecord(): Promise<void> {
    const isReload = Boolean(this.record);
    this.askedAt.record = Date.now();
    const record = await this.get(this.station, days, { shape: observationShape, cache: !isReload });
    if (!record.data.ts.length) throw new errors.HttpError(204, 'The station has sent no reports');
    const { type } = record.header;
    if (type === 'airq') {
      pane.stationDisplay = 'basic';
      pane.detailed1hObservations = false;
    }
    this.stopRenewing ??= whenOld(
      type === 'airq' ? 'observation' : 'openStation',
      () => this.askedAt.record,
      () => void this.renew(),
    );
    this.show(record);
    pane.loadingObservation = false;
    pane.errorText = null;
    this.refreshForecasts();
    this.onLoaded(record, this.isFirstLoad);
    void this.loadDuplicate(isReload);
  }

  /** A sensor sends a few reports a day, and all of them anew. */
  private async renew(): Promise<void> {
    if (this.record!.header.type === 'airq') {
      return this.loadRecord().catch((error: unknown) => {
        this.askedAt.record = 0;
        this.report(error);
      });
    }
    const isOld = (part: 'duplicate' | 'forecasts', lifetimeMs: number) =>
      Date.now() - this.askedAt[part] >= lifetimeMs;
    if (isOld('duplicate', lifetimes.observation)) void this.loadDuplicate(true);
    if (pane.stationDisplay === 'compare' && isOld('forecasts', lifetimes.modelRun)) this.refreshForecasts();
    await this.poll();
  }

  /** The second station at an airport, where there is one. */
  private async loadDuplicate(isReload: boolean): Promise<void> {
    const { type, duplicityId: id, duplicityType } = this.record!.header;
    if (type !== 'ad' || !id || duplicityType !== 'wmo') return;
    this.askedAt.duplicate = Date.now();
    const options = { shape: duplicateShape, qs: { properties: 'data,summary' }, cache: !isReload };
    try {
      this.duplicate = await this.get({ type: 'wmo', id }, days, options);
      this.show(this.record!);
    } catch (error) {
      // What the server does not have is asked for no sooner than what it has given.
      if (!isFinalStatus(errors.getHttpErrStatus(error) ?? 0)) this.askedAt.duplicate = 0;
      this.report(error);
    }
  }

  private async poll(): Promise<void> {
    this.pollRequest?.abort();
    const { signal: abortSignal } = (this.pollRequest = new AbortController());
    const latestObs = lastTimestamp(this.record!.data);
    const qs = { latestObs, properties: 'data,summary,segments' };
    try {
      const polled = await this.get(this.station, 1, { shape: pollShape, qs, cache: false, abortSignal });
      if (!(lastTimestamp(polled.data) > lastTimestamp(this.record!.data))) return;
      const merged = mergePolledObservation(this.record!, polled);
      if (!merged) return await this.loadRecord();
      this.show(merged);
      pane.observationUpdated = true;
      this.noticeTimer = setTimeout(() => (pane.observationUpdated = false), updateNoticeMs);
    } catch (error) {
      if (!abortSignal.aborted) this.report(error);
    }
  }

  private show(record: ObservationResponse): void {
    const { duplicate } = this;
    this.record = record;
    const enhanced = duplicate && enhanceMetarWithSynop(duplicate.data, record.data);
    pane.observation = enhanced ? { ...record, data: enhanced, tempFromDuplicity: true } : record;
    pane.precipAccumulations = duplicate?.data.precip
      ? { fromDuplicity: true, data: dailyPrecipSums(duplicate, 'wmo') }
      : { fromDuplicity: false, data: dailyPrecipSums(record, record.header.type) };
  }

  private report(error: unknown): void {
    const isSilent = error instanceof errors.HttpError && error.status === 204;
    if (!this.life.signal.aborted && !isSilent) console.error('Error loading obs data:', error);
  }
}

let feed: StationFeed | undefined;

/**
 * `onLoaded` is called for each whole record: that of the first load, and any that is asked for later without the
 * user's wish, as when a new day has begun at the station.
 */
export function loadStation(
  station: StationIdent,
  onLoaded: (record: ObservationResponse, isFirstLoad: boolean) => void,
): void {
  stopLoading();
  pane.station = station;
  pane.errorText = pane.multipleForecasts = null;
  feed = new StationFeed(station, onLoaded);
  void feed.start();
}

export const retryStation = async (): Promise<void> => feed?.retry();

export const refreshForecasts = (): void => feed?.refreshForecasts();

export function stopLoading(): void {
  feed?.stop();
  feed = undefined;
  pane.station = null;
}

import {
  askPatiently,
  Color,
  errors,
  type FullRenderingParams,
  http,
  type IsolineData,
  map as mapModule,
  metrics,
  renderUtils,
  StandIn,
  store,
  utils,
} from '@kovraCore';
import { NewestRun } from '../shared/state/latest-load/index';
import { getIsolinesLevel, getIsolinesUrl, readLines } from './isolinesFile';

const metricOf = { pressure: metrics.pressure, temp: metrics.temp, gh: metrics.gh, deg0: metrics.altitude };
const longestLoadMs = 2500;
const loaderKey = 'isolines';
const plainColor = [170, 255, 255, 255] as const;
const pressureColors = new Color({
  ident: 'pressureIsolines',
  steps: 50,
  default: [
    [99_000, 'rgb(215,250,255)'],
    [100_900, 'rgb(187,213,255)'],
    [101_500, 'rgb(202,255,197)'],
    [101_900, 'rgb(253,255,185)'],
    [102_200, 'rgb(255,235,193)'],
    [102_500, 'rgb(255,210,201)'],
    [103_000, 'rgb(255,206,236)'],
  ],
});

/** The lines of a file, which may have none. */
interface Lines {
  url: string;
  /** Describes what they were shown for last. */
  key: string;
  data: IsolineData | null;
}

/** A file on its way. */
interface Request {
  url: string;
  /** Describes what was asked for; several times may share a file. */
  key: string;
  controller: AbortController;
  /** Ends with the request, or when it takes too long. */
  patience: Promise<unknown>;
}

/**
 * What lines belong to. Several times may share a file, which is known a moment later. Radar and satellite have no steps:
 * their lines are those of an hour.
 */
const describe = ({ isolinesType, level, directory, refTime, path }: FullRenderingParams) =>
  [isolinesType, level, directory, refTime, path || utils.getPathFromTs(store.get('timestamp'))].join();

async function loadLines(
  url: string,
  params: FullRenderingParams,
  signal: AbortSignal,
): Promise<Omit<IsolineData, 'mayShow'> | null> {
  const ask = () => http.get<Partial<IsolineData> | null>(url, { abortSignal: signal });
  const { data } = await askPatiently(ask, signal);
  const isPressure = params.isolinesType === 'pressure';
  const colorFn = (value: number) => (isPressure ? pressureColors.RGBA(value) : plainColor);
  const formatFn = (value: number) => String(metricOf[params.isolinesType].convertNumber(value));
  const lines = readLines(data);
  return lines && { ...lines, params, colorFn, formatFn };
}

/** Has the lines that the map asked for last, one file after the other. */
export class IsolinesLoader {
  private lines: Lines | undefined;
  /** What `onChange` has told of last. */
  private told: IsolineData | null = null;
  private request: Request | undefined;
  /** The calls that still look for their address. */
  private readonly calls = new NewestRun();
  /** What the newest call asks for. */
  private wish: { params: FullRenderingParams; key: string } | undefined;
  /** It could not be had. */
  private isMissed = false;
  private readonly standIn: StandIn;

  /** `onChange` is called whenever there are other lines to show, or none. */
  constructor(private readonly onChange: () => void) {
    this.standIn = new StandIn(() => this.tell());
  }

  /** What the map may show now. */
  get current(): IsolineData | null {
    return (this.standIn.mayShow() && this.lines?.data) || null;
  }

  async load(params: FullRenderingParams): Promise<void> {
    const leveled = { ...params, level: getIsolinesLevel(params) };
    const key = describe(leveled);
    const signal = this.calls.start();
    this.wish = { params, key };
    this.isMissed = false;
    this.standIn.want(key, params.askedAt);
    mapModule.setTileLayerLoader(loaderKey, true);
    try {
      const url = await askPatiently(() => getIsolinesUrl(leveled), signal);
      // While time moves on, so do the lines: those under way are drawn before the newest ones follow.
      if (this.request && ![this.request.url, this.lines?.url].includes(url)) {
        await Promise.race([this.request.patience, utils.wait(renderUtils.restMs)]);
      }
      if (signal.aborted) return;
      if (url === this.lines?.url) {
        this.cancelRequest();
        this.take(this.lines, key);
      } else if (url === this.request?.url) this.request.key = key;
      else void this.requestLines(url, key, leveled);
    } catch (error) {
      if (!signal.aborted) this.giveUp(error);
    }
  }

  /** Asks once more for what could not be had. */
  readonly retry = (): void => {
    if (this.wish && this.isMissed) void this.load(this.wish.params);
  };

  /** Has no lines, and awaits none. */
  clear(): void {
    this.calls.cancel();
    this.cancelRequest();
    this.standIn.release();
    mapModule.setTileLayerLoader(loaderKey, false);
    this.wish = this.lines = undefined;
    this.told = null;
  }

  private async requestLines(url: string, key: string, params: FullRenderingParams): Promise<void> {
    this.cancelRequest();
    const controller = new AbortController();
    const { signal } = controller;
    const loading = loadLines(url, params, signal);
    const patience = Promise.race([loading.catch(() => undefined), utils.wait(longestLoadMs)]);
    const request = (this.request = { url, key, controller, patience });
    try {
      const data = await loading;
      if (signal.aborted) return;
      this.request = undefined;
      // A call that has not found its address yet may have gone back to what shows.
      if (request.key === this.wish?.key || !this.standIn.isCurrent) {
        const mayShow = () => this.standIn.mayShow(lines.key);
        const lines: Lines = { url, key: request.key, data: data && { ...data, mayShow } };
        this.take(lines, request.key);
      }
    } catch (error) {
      if (signal.aborted) return;
      if (request.key === this.wish?.key) this.giveUp(error);
      else this.request = undefined;
    }
  }

  private cancelRequest(): void {
    this.request?.controller.abort();
    this.request = undefined;
  }

  /** These are what was asked for under this key. */
  private take(lines: Lines | undefined, key: string): void {
    this.lines = lines;
    if (lines) lines.key = key;
    this.standIn.show(key);
    mapModule.setTileLayerLoader(loaderKey, key !== this.wish?.key);
    this.tell();
  }

  private tell(): void {
    const { current } = this;
    if (current === this.told) return;
    this.told = current;
    this.onChange();
  }

  /** The next call asks again, also for the lines that this one takes away. */
  private giveUp(error: unknown): void {
    this.cancelRequest();
    this.isMissed = true;
    this.take(undefined, this.wish!.key);
    if (error instanceof renderUtils.MissingHourError) return;
    errors.logError('isolines', 'Error loading/rendering isolines', error);
  }
}

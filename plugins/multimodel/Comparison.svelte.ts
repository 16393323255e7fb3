import { store, type LatLon } from '@kovraCore';
import {
  alignForecastStarts,
  getRowsHeight,
  scaleTablePx,
  type ModelForecast,
} from '../shared/forecast/create-weather-rendering-data/index';
import { describeRun, isFormerRun } from '../shared/forecast/model-runs/index';
import { multiLoad, type LoadedModels } from '../shared/forecast/multi-model/index';
import { LatestLoad, type Retryable } from '../shared/state/latest-load/index';
import { comparisonViews, listModels, type ComparisonViewKey, type ViewState } from './comparisonViews';

export const shortDays = 5;
export const longDays = 15;

/** Kept while the app runs; the point forecast has its own. */
let lastDetail1h = false;

/** What the user has chosen for all models. */
export type Choice = Partial<Pick<Comparison, 'view' | 'days' | 'detail1h'>>;

/** The forecasts of all models that reach a place, in the view that is chosen. */
export class Comparison implements Retryable {
  view = $state<ComparisonViewKey>('table');
  days = $state(shortDays);
  /** A column stands for one hour; for three otherwise. */
  detail1h = $state(lastDetail1h);
  /** 1 on land; unknown until an answer tells. */
  atSea = $state<number>();
  viewState = $state.raw<ViewState>();
  #place: LatLon | undefined;
  readonly #answers = new LatestLoad<void>();

  /** `beforeChange` runs before other tables take the place of those that show. */
  constructor(private readonly beforeChange: () => void) {}

  open(place: LatLon, { view = 'table', days = shortDays, detail1h = this.detail1h }: Choice = {}): void {
    this.#place = place;
    Object.assign(this, { view, days, detail1h });
    this.load();
  }

  /** For whoever comes back to it. */
  describeChoice(): Choice {
    const { view, days, detail1h } = this;
    return { view, days, detail1h };
  }

  load(): void {
    lastDetail1h = this.detail1h;
    if (!this.#place) return;
    const state = this.#describeView(this.#place);
    this.beforeChange();
    this.viewState = state;
    this.#fill(state);
  }

  get isAsking(): boolean {
    return this.#answers.isAsking;
  }

  /** Asks again for the models that have failed; the others stay. */
  readonly retry = async (): Promise<void> => {
    const failed = this.viewState;
    // The table of each of them asks for all.
    if (!failed?.data || this.isAsking) return;
    const missing = failed.availModels.filter((ident) => !failed.data!.some(({ model }) => model === ident));
    await this.#answers.run(async (signal) => {
      for await (const { forecasts } of this.#ask(failed, missing)) {
        signal.throwIfAborted();
        this.#replace(forecasts);
      }
    });
  };

  /** Tables that stay open get newer forecasts, whose first day is the present one, all at once. */
  async renew(): Promise<void> {
    const shown = this.viewState;
    if (!shown?.data || shown.waitsFor?.length) return;
    const { availModels, data } = shown;
    const isDue = await Promise.all(
      availModels.map((ident) => {
        const forecast = data.find(({ model }) => model === ident);
        return !forecast || isFormerRun(ident, forecast.fcst.header);
      }),
    );
    const due = availModels.filter((_, index) => isDue[index]);
    // Another try may bring what was missing meanwhile. Only another choice has other options.
    const isLeft = () => this.viewState?.options !== shown.options;
    if (!due.length || isLeft()) return;
    const describe = ({ model, fcst }: ModelForecast) => describeRun(model, fcst.header);
    for await (const { forecasts, waitsFor } of this.#ask(shown, due)) {
      if (isLeft()) return;
      const shownRuns = this.viewState!.data!.map(describe);
      if (!waitsFor.length)
        this.#replace(forecasts.filter((forecast) => !shownRuns.includes(describe(forecast))));
    }
  }

  close(): void {
    this.#answers.cancel();
    this.#place = this.viewState = undefined;
  }

  #describeView(place: LatLon): ViewState {
    const { view, days, detail1h } = this;
    const rows = [...comparisonViews[view].rows];
    if (store.get('zuluMode')) rows.splice(1, 0, 'hourZulu');
    return {
      view,
      rows,
      tableHeight: getRowsHeight(rows),
      options: {
        tdWidth: scaleTablePx(30),
        days: days === longDays ? longDays : 7,
        step: detail1h ? 1 : 3,
        display: comparisonViews[view].display,
      },
      availModels: listModels(place, view),
    };
  }

  #fill(state: ViewState): void {
    void this.#answers.run(async (signal) => {
      for await (const { forecasts, waitsFor } of this.#ask(state)) {
        signal.throwIfAborted();
        this.#show({ ...state, waitsFor }, forecasts);
      }
    });
  }

  #ask({ view, availModels, options }: ViewState, models = availModels): AsyncGenerator<LoadedModels, void> {
    const { lat, lon } = this.#place!;
    const request = {
      lat,
      lon,
      step: view === 'cloudsRain' ? 1 : options.step,
      interpolate: true,
      ...(options.days === longDays && { days: longDays }),
    };
    return multiLoad(request, models, comparisonViews[view].parts);
  }

  /** Puts forecasts in the place of what shows of the same models. */
  #replace(forecasts: ModelForecast[]): void {
    if (!forecasts.length) return;
    const shown = this.viewState!;
    const all = [...forecasts, ...shown.data!];
    this.#show(
      shown,
      shown.availModels.flatMap((ident) => all.find(({ model }) => model === ident) ?? []),
    );
  }

  #show(state: ViewState, forecasts: ModelForecast[]): void {
    this.beforeChange();
    const data = alignForecastStarts(forecasts);
    this.atSea = data[0]?.fcst.celestial.atSea;
    this.viewState = { ...state, data };
  }
}

import type { ProductIdent } from '@kovraCore';
import type { StationView } from '../shared/places/value-box/index';
import type { ModelForecast } from './compare/loadCompareForecasts';
import type { ObservationResponse } from './record/ObservationResponse';
import type { PrecipSum } from './record/precipitation';

export interface StationIdent {
  type: string;
  id: string;
}

/** What the parts of the pane share. Only `loadStation` writes what was loaded, only the scrollers what is selected. */
class PaneState {
  /** The station that is asked for; the record may still be that of the one before. */
  station = $state.raw<StationIdent | null>(null);
  stationDisplay = $state<StationView>('basic');
  detailed1hObservations = $state(false);

  /** Of a weather station or an air quality sensor. */
  observation = $state.raw<ObservationResponse | null>(null);
  /** By the days' dates. */
  precipAccumulations = $state.raw<{
    fromDuplicity: boolean;
    data: Record<string, PrecipSum | null>;
  } | null>(null);
  /** Those that have come; null outside the comparison. */
  multipleForecasts = $state.raw<ModelForecast[] | null>(null);
  /** Those whose forecast has neither come nor failed. */
  loadingModels = $state.raw<ProductIdent[]>([]);
  loadingObservation = $state(false);
  /** There is nothing to compare the reports with. */
  haveForecastsFailed = $state(false);
  /** Markup that tells why there is no record. */
  errorText = $state<string | null>(null);
  /** For a moment after new reports came. */
  observationUpdated = $state(false);

  selectedTs = $state(0);
  /** The graph moves. `selectedTs` follows when it rests, and by touch now and then before. */
  isScrolling = $state(false);
  /** Where the next drawing scrolls to. */
  slideToTimestamp: number | null = null;
  /** In px from the left edge of the graph, and of the window. */
  sliderPosition = $state(0);
  timecodePosition = $state(0);
  showTimecode = $state(false);
  /** The line inside the graph, and the one in the middle of the screen. */
  showDesktopSlider = $state(false);
  showMobileSlider = $state(false);

  reset(): void {
    this.stationDisplay = 'basic';
    this.detailed1hObservations = this.loadingObservation = false;
    this.observation = this.precipAccumulations = this.multipleForecasts = this.errorText = null;
    this.selectedTs = 0;
    this.slideToTimestamp = null;
  }
}

export const pane = new PaneState();

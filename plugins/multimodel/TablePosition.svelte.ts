import type { WeatherRenderingData } from '../shared/forecast/create-weather-rendering-data/index';
import { tableXToTimestamp, timestampToTableX } from '../shared/forecast/forecast-table/index';

export const legendWidthPx = 125;

/** Where the tables of the models, whose columns lie below one another, have been scrolled to. */
export class TablePosition {
  scrollX = $state(0);
  /** Until somebody touches tables that open scrolled, they keep the names of their rows. */
  isUntouched = $state(true);
  #scroller: HTMLElement | undefined;
  /** Where the app itself has scrolled to. */
  #ownScrollLeft: number | undefined;
  /** The columns that show; none while others load. */
  #columns: WeatherRenderingData | undefined;
  /** The time that the next columns have in their middle; none leaves them at their start. */
  #time: number | undefined;

  readonly follow = (scroller: HTMLElement): (() => void) => {
    this.#scroller = scroller;
    const followScroll = () => {
      this.scrollX = scroller.scrollLeft;
      if (this.#columns && this.scrollX !== this.#ownScrollLeft) this.isUntouched = false;
    };
    const followFinger = ({ target }: Event) => {
      if ((target as Element).closest('.forecast-table')) this.isUntouched = false;
    };
    scroller.addEventListener('scroll', followScroll);
    scroller.addEventListener('pointerdown', followFinger);
    return () => {
      scroller.removeEventListener('scroll', followScroll);
      scroller.removeEventListener('pointerdown', followFinger);
    };
  };

  /** The next columns show this time. */
  choose(time: number): void {
    this.#columns = undefined;
    this.#time = time;
  }

  /** That in the middle of the columns; none while they stand at their start. */
  get time(): number | undefined {
    const left = this.#scroller?.scrollLeft;
    return this.#columns && left ? tableXToTimestamp(this.#columns, left + this.#getMiddle()) : this.#time;
  }

  /** The next columns show the same time as these. */
  readonly keep = (): void => {
    this.#time = this.time;
    this.#columns = undefined;
  };

  /** Other columns show. The first table stands for all. */
  readonly take = (columns: WeatherRenderingData): void => {
    this.#columns = columns;
    if (this.#time === undefined || !this.#scroller) return;
    const left = timestampToTableX(columns, this.#time) - this.#getMiddle();
    this.#time = undefined;
    // Rounded times are not worth a move.
    if (Math.abs(left - this.#scroller.scrollLeft) <= 1) return;
    this.#scroller.scrollLeft = left;
    this.#ownScrollLeft = this.#scroller.scrollLeft;
    this.isUntouched = true;
  };

  #getMiddle(): number {
    return (this.#scroller!.clientWidth - legendWidthPx) / 2;
  }
}

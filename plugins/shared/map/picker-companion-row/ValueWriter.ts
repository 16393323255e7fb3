import { format, overlays, StandIn, store } from '@kovraCore';
import { pickerWindRow, pickerWindRowPlaceholder } from './pickerWindRow';

/** Of waves the overlay's markup only tells the direction; styles turn an arrow by what this adds. */
const turnArrow = (html: string) => html.replace(/data-dir="([\d.]+)"/, '$& style="--direction: $1deg"');

/** Writes a picker's markup: the overlay's own and, where it has one, the companion row of the wind. */
export class ValueWriter {
  private windRow = pickerWindRowPlaceholder;
  private count = 0;
  private clearWind = () => {};
  /** The wind of another place or time fills the row for a while. */
  private readonly standIn = new StandIn(() => this.clearWind());

  /** The next value does not begin with the wind of the last one. */
  forget(): void {
    this.windRow = pickerWindRowPlaceholder;
    this.clearWind = () => {};
  }

  /** The value comes at once, the wind follows; it does not when `isCurrent` denies it by then. */
  async write(
    values: readonly number[],
    sampleWind: Parameters<typeof pickerWindRow>[0],
    show: (html: string) => void,
    isCurrent: () => boolean,
  ): Promise<void> {
    const overlay = overlays[store.get('overlay')];
    const formatDirection = format.getDirFunction();
    const html = turnArrow(overlay.createPickerHTML(values, formatDirection));
    if (!overlay.windCompanionRow) {
      this.forget();
      show(html);
      return;
    }
    const key = String(++this.count);
    this.standIn.want(key);
    this.clearWind = () => {
      this.windRow = pickerWindRowPlaceholder;
      show(html + this.windRow);
    };
    show(html + this.windRow);
    const row = await pickerWindRow(sampleWind, formatDirection);
    if (!isCurrent()) return;
    this.standIn.show(key);
    this.windRow = row;
    show(html + row);
  }
}

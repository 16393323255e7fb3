import { ImageMaker } from './ImageMaker';

/** The background of all columns: light by day, darker at night, with sunrise and sunset where they happen. */
export class DayNightRenderer extends ImageMaker {
  dayColor = 'rgba(248,248,248,1)';
  nightColor = 'rgba(234,234,245,1)';

  render({ isDay = [] }: { isDay?: readonly (number | null)[] }): this {
    for (let i = 0; i < this.num; i++) {
      const value = isDay[i] ?? 1;
      const x = i * this.tdWidth;
      // Below 0 the column begins by day and ends at night; above, the other way round.
      const turn = value === 0 || value === 1 ? this.tdWidth : Math.abs(value) * this.tdWidth;
      const beginsByDay = value < 0 || value === 1;
      this.paint(x, x + turn, beginsByDay);
      if (turn < this.tdWidth) this.paint(x + turn, x + this.tdWidth, !beginsByDay);
    }
    return this;
  }

  private paint(x0: number, x1: number, isDay: boolean): void {
    this.ctx.fillStyle = isDay ? this.dayColor : this.nightColor;
    // Whole device pixels leave no seams between columns.
    const snap = (x: number) => Math.round(x * this.canvasRatio) / this.canvasRatio;
    this.ctx.fillRect(snap(x0), 0, snap(x1) - snap(x0), this.h);
  }
}

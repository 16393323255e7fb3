import { utils } from '@kovraCore';

/** Weights of four values in a row for a point between the second and the third. */
function setCubicWeights(weights: Float32Array, at: number, t: number): void {
  weights[at] = t * (t * (1 - 0.5 * t) - 0.5);
  weights[at + 1] = t * t * (1.5 * t - 2.5) + 1;
  weights[at + 2] = t * (t * (2 - 1.5 * t) + 0.5);
  weights[at + 3] = t * t * (0.5 * t - 0.5);
}

/** Pixels that are looked at one by one only where their ends differ. */
const blockPx = 8;

/**
 * Reads a grid of forecast columns pixel row by pixel row, bicubically, and sorts the values into classes. A long
 * forecast has millions of pixels: the grid's rows are mixed once for each pixel row, and between two borders of
 * classes hardly any value is computed.
 */
export class GridSampler {
  /** The mixed rows, with the outer columns repeated at both ends. */
  private readonly mixed: Float32Array;
  private readonly firstColumns: Int32Array;
  private readonly weights: Float32Array;
  private readonly rowWeights = new Float32Array(4);

  /** Rows from the lowest up; `width` in pixels, across all columns. */
  constructor(
    private readonly rows: readonly ArrayLike<number>[],
    private readonly columns: number,
    readonly width: number,
    private readonly classify: (value: number) => number,
  ) {
    this.mixed = new Float32Array(columns + 4);
    this.firstColumns = new Int32Array(width);
    this.weights = new Float32Array(4 * width);
    for (let x = 0; x < width; x++) {
      // Values belong to the centres of their columns.
      const position = ((x + 0.5) / width) * columns - 0.5;
      this.firstColumns[x] = Math.floor(position) + 1;
      setCubicWeights(this.weights, 4 * x, position - Math.floor(position));
    }
  }

  /** Writes the classes of a pixel row between grid row `lower` + 1, at share 0, and row `lower`, at share 1. */
  readClasses(lower: number, share: number, classes: Uint8Array, start: number): void {
    this.mixRows(lower, share);
    const { width } = this;
    let first = this.classify(this.getValue(0));
    for (let x = 0; x < width; x += blockPx) {
      const end = Math.min(x + blockPx, width);
      const next = this.classify(this.getValue(Math.min(end, width - 1)));
      if (next === first) {
        for (let i = start + x; i < start + end; i++) classes[i] = first;
      } else {
        for (let i = x; i < end; i++) classes[start + i] = this.classify(this.getValue(i));
      }
      first = next;
    }
  }

  private mixRows(lower: number, share: number): void {
    const { rows, columns, mixed, rowWeights } = this;
    const row = (offset: number) => rows[utils.clamp0X(lower + offset, rows.length)]!;
    const [a, b, c, d] = [row(2), row(1), row(0), row(-1)];
    setCubicWeights(rowWeights, 0, share);
    const [wa, wb, wc, wd] = [rowWeights[0]!, rowWeights[1]!, rowWeights[2]!, rowWeights[3]!];
    for (let i = 0; i < columns; i++) {
      mixed[i + 2] = wa * a[i]! + wb * b[i]! + wc * c[i]! + wd * d[i]!;
    }
    mixed[0] = mixed[1] = mixed[2]!;
    mixed[columns + 2] = mixed[columns + 3] = mixed[columns + 1]!;
  }

  private getValue(x: number): number {
    const { mixed, weights } = this;
    const [i, w] = [this.firstColumns[x]!, 4 * x];
    return (
      weights[w]! * mixed[i]! +
      weights[w + 1]! * mixed[i + 1]! +
      weights[w + 2]! * mixed[i + 2]! +
      weights[w + 3]! * mixed[i + 3]!
    );
  }
}

import type { Tile } from '../composites/tileGeometry';

const noAge = 255;

/** How long after a satellite frame's time each part of the world was last drawn into it. */
export class SatelliteAgeMap {
  private readonly resolution: number;

  /** `ages` are the cells of a square grid row by row, each one tile at some zoom. */
  constructor(
    private readonly ages: Uint8Array,
    private readonly secondsPerUnit: number,
  ) {
    this.resolution = Math.sqrt(ages.length);
  }

  /** Seconds of the youngest cell under a tile. */
  getTileAge({ x, y, z }: Tile): number | undefined {
    const { ages, resolution } = this;
    const cells = resolution / 2 ** z;
    let least = noAge;
    for (let row = Math.floor(y * cells); row < (y + 1) * cells; row++) {
      for (let column = Math.floor(x * cells); column < (x + 1) * cells; column++) {
        least = Math.min(least, ages[row * resolution + column] ?? noAge);
      }
    }
    return least === noAge ? undefined : least * this.secondsPerUnit;
  }

  findChangedTiles(former: SatelliteAgeMap): Tile[] {
    const { ages, resolution } = this;
    return [...ages.keys()]
      .filter((index) => ages[index] !== former.ages[index])
      .map((index) => ({
        x: index % resolution,
        y: Math.floor(index / resolution),
        z: Math.log2(resolution),
      }));
  }
}

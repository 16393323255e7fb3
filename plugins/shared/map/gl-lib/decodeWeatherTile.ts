import {
  clamp,
  type DataTileHeader,
  decodedTileDataSize,
  decodeHeader,
  decodeImageBytesCompact,
  processHeader,
} from '@kovraPageFree';
import { type ColorGradDef, createUnitToGrad, getFirstEntry, NoDataMark } from './ColorGradDef';

/**
 * Bytes of a decoded cell. The first is the value's entry in the gradient, 0 without data. `clouds` adds the entry of
 * its rain, `ccl` and `rain` the class of their pattern, `ptype` a flag each for the codes 1, 5 and 6.
 */
export const channelsOfKind = {
  scalar: 1,
  vector: 1,
  waves: 1,
  clouds: 2,
  ccl: 2,
  rain: 2,
  ptype: 4,
} as const;
export type TileKind = keyof typeof channelsOfKind;

export interface TileDecoding {
  kind: TileKind;
  gradDef: ColorGradDef;
  wTransformR?: 'rainLog' | number;
  withVectors?: boolean;
}

/** The tile as it came: 257 × 257 points of four bytes. */
export interface PickerData {
  header: DataTileHeader;
  grid: Uint8Array<ArrayBuffer>;
}

export interface DecodedTile {
  data: Uint8Array<ArrayBuffer>;
  pickerData: PickerData;
  /** The flow of each cell eastwards and northwards. */
  vecData?: Float32Array<ArrayBuffer>;
  /** Some cell has no data. */
  hasGaps: boolean;
}

/** Cells along a side of a decoded tile. */
export const tileSize = 256;
const noVector = -1_000_000;
const leastRain = 0.1;
/** The pattern of each code of precipitation. */
const classOf = [0, 0, 0, 1, 2, 2, 4, 3, 8, 5, 6, 7];
const flagOfCode: Record<number, number | undefined> = { 1: 1, 5: 2, 6: 3 };

/** The whole code in a channel whose value carries a fraction in quarters. */
export const quarterCode = (value: number): number => Math.round(4 * value) >> 2;

/** What a function gives for each byte of a channel. */
const tabulate = (min: number, step: number, read: (value: number) => number) =>
  Float64Array.from({ length: 256 }, (_, byte) => read(min + byte * step));

function getTransform(offset: TileDecoding['wTransformR']): (value: number) => number {
  if (offset === undefined) return (value) => value;
  return (value) => Math.max(0, 2 ** value - (offset === 'rainLog' ? 0.001 : offset));
}

type CellWriter = (data: Uint8Array, at: number, red: number, green: number, blue: number) => void;

function createCellWriter({ kind, gradDef, wTransformR }: TileDecoding, header: DataTileHeader): CellWriter {
  const unitToGrad = createUnitToGrad(gradDef);
  const firstEntry = getFirstEntry(gradDef);
  const toIndex = (value: number) => clamp(Math.round(unitToGrad(value)), firstEntry, 255);
  const reds = tabulate(header.decoderRmin, header.decoderRstep, getTransform(wTransformR));
  const greens = tabulate(header.decoderGmin, header.decoderGstep, (value) => value);
  const indices = reds.map(toIndex);

  switch (kind) {
    case 'scalar':
      return (data, at, red) => (data[at] = indices[red]!);
    case 'vector': {
      // Neighbours often have the same flow; an index is never 0.
      const known = new Uint8Array(256 * 256);
      return (data, at, red, green) =>
        (data[at] = known[red * 256 + green] ||= toIndex(Math.hypot(reds[red]!, greens[green]!)));
    }
    case 'waves': {
      const heights = tabulate(header.decoderBmin, header.decoderBstep, toIndex);
      return (data, at, _red, _green, blue) => (data[at] = heights[blue]!);
    }
    case 'clouds': {
      const rains = greens.map((rain) => clamp(5.12 * (rain < 10 ? rain : 10 * rain - 90), 0, 255));
      return (data, at, red, green) => {
        data[at] = indices[red]!;
        data[at + 1] = rains[green]!;
      };
    }
    case 'ccl':
      return (data, at, red, green) => {
        data[at] = indices[red]!;
        data[at + 1] = 32 * (quarterCode(greens[green]!) & 7);
      };
    case 'rain':
      return (data, at, red, green) => {
        data[at] = indices[red]!;
        if (reds[red]! > leastRain)
          data[at + 1] = 25 * classOf[clamp(quarterCode(greens[green]!), 0, 11)]! + 12;
      };
    case 'ptype':
      return (data, at, red, green) => {
        const code = reds[red]! > leastRain ? quarterCode(greens[green]!) : 0;
        const flag = flagOfCode[code];
        data[at] = toIndex(flag ? 0 : code);
        if (flag) data[at + flag] = 255;
      };
  }
}

/** `pixels` are those of the whole picture, with its header rows. */
export function decodeWeatherTile(pixels: Uint8Array, width: number, decoding: TileDecoding): DecodedTile {
  if (width !== decodedTileDataSize) {
    throw new Error(`decodeWeatherTile: expected a picture ${decodedTileDataSize} pixels wide, got ${width}`);
  }
  const header = processHeader(decodeHeader(pixels, width));
  const grid = decodeImageBytesCompact(pixels);
  const { kind, gradDef, withVectors } = decoding;
  const channels = channelsOfKind[kind];
  const data = new Uint8Array(tileSize * tileSize * channels);
  const vecData = withVectors ? new Float32Array(tileSize * tileSize * 2) : undefined;
  const writeCell = createCellWriter(decoding, header);
  const mostBlue = gradDef.flags === NoDataMark.blue ? 128 : 255;
  const leastAlpha = gradDef.flags !== NoDataMark.alpha ? 0 : kind === 'scalar' ? 128 : 129;
  let hasGaps = false;

  for (let cell = 0; cell < tileSize * tileSize; cell++) {
    // Each row of the grid has one point more.
    const at = 4 * (cell + (cell >> 8));
    const red = grid[at]!;
    const green = grid[at + 1]!;
    const hasData = grid[at + 2]! <= mostBlue && grid[at + 3]! >= leastAlpha;
    if (hasData) writeCell(data, cell * channels, red, green, grid[at + 2]!);
    else hasGaps = true;
    if (!vecData) continue;
    vecData[2 * cell] = hasData ? header.decoderRmin + red * header.decoderRstep : noVector;
    vecData[2 * cell + 1] = header.decoderGmin + green * header.decoderGstep;
  }
  return { data, pickerData: { header, grid }, vecData, hasGaps };
}

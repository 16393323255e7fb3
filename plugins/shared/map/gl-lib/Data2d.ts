import { createPauses, tileLayerSource } from '@kovraCore';
import { canWorkersReadPictures } from '@kovraPageFree';
import { WorkerPool } from '../worker-pool/index';
import { decodePicture, type DecodeRequest } from './decodePicture';
import type { PickerData } from './decodeWeatherTile';

/** `failed` is a file that there is not, `corrupted` one that could not be read and is asked for again. */
export const LoadState = { new: 0, loading: 10, ready: 30, failed: -10, corrupted: -100 } as const;

/** What a texture takes. */
export interface Pixels {
  /** From the full size down. */
  levels: (Uint8Array | ImageBitmap | HTMLCanvasElement | null)[];
  sx: number;
  sy: number;
  channels: number;
}

export interface Data2dPars {
  /** `img` takes the picture as it is; all else is decoded in a worker. */
  type?: 'img' | DecodeRequest['type'];
  /** Multiplies the colours of `img` by alpha. */
  premultiply?: boolean;
  /** What the address holds, if it is known already. */
  file?: Blob;
  /** Makes all smaller copies of a choice of channels, too. */
  pregenMips?: boolean;
}

const decoderPool = new WorkerPool(decodePicture, () =>
  canWorkersReadPictures()
    ? new Worker(new URL('./decodingWorker.ts', import.meta.url), { type: 'module' })
    : undefined,
);

/** A picture or weather tile on its way from its address to the bytes that the GPU takes. */
export class Data2d {
  state: (typeof LoadState)[keyof typeof LoadState] = LoadState.new;
  pixels: Pixels | null = null;
  /** The three fields from here on are those of weather tiles. */
  pickerData: PickerData | undefined;
  vecData: Float32Array<ArrayBuffer> | undefined;
  hasGaps = true;

  constructor(
    readonly url: string,
    private readonly pars: Data2dPars = {},
  ) {}

  /** Asks until the file is there, the server has none or the signal aborts. Never fails: the state tells how it went. */
  async loadFromUrl(signal?: AbortSignal): Promise<this> {
    const pause = createPauses(signal);
    for (let { file } = this.pars; ; file = undefined) {
      this.state = LoadState.loading;
      const fetched = file
        ? { valid: true as const, blob: file }
        : await tileLayerSource.fetchImageBlob(this.url, signal);
      if (!fetched.valid || signal?.aborted) break;
      try {
        if (!(await this.decode(fetched.blob))) break;
        this.state = LoadState.ready;
        return this;
      } catch {
        this.state = LoadState.corrupted;
      }
      await pause();
    }
    this.state = LoadState.failed;
    return this;
  }

  /** The caller owns them from now on. */
  takePixels(): Pixels | null {
    const { pixels } = this;
    this.pixels = null;
    return pixels;
  }

  /** Tells whether there was anything in it. */
  private async decode(file: Blob): Promise<boolean> {
    const { type = 'img', premultiply, pregenMips } = this.pars;
    if (type === 'img') {
      const premultiplyAlpha = premultiply ? 'premultiply' : 'none';
      const image = await createImageBitmap(file, { colorSpaceConversion: 'none', premultiplyAlpha });
      this.pixels = { levels: [image], sx: image.width, sy: image.height, channels: 4 };
      return true;
    }
    const result = await decoderPool.processInWorker({ file, type, pregenMips });
    if (!result) return false;
    const { pickerData, vecData, hasGaps = false, ...pixels } = result;
    Object.assign(this, { pixels, pickerData, vecData, hasGaps });
    return true;
  }
}

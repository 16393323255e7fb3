/*
 * Loads tiles and turns them into WebGL textures, which callers hold by token. `TileLayerSource`
 * gets data tiles decoded from `requestDataTile` and uploads their grid; `SimpleTileSource`
 * fetches and decodes pictures here and spreads their uploads over frames. Both repeat a failed
 * load through `outlastTrouble`, and look at the signal and the context after the waiting, before
 * they upload. `init` comes first, as it hands them the map.
 */
import type { AllocToken, EngineMap, TesseraMap } from '@tessera';
import * as authParams from '../../foundation/network/authParams';
import { outlastTrouble } from '../../foundation/network/outlastTrouble';
import { requestDataTile } from './dataTileThread';
import { type DecodedImage, getImageData } from './imageFetch';
import { type Failure, fetchBlob, type FetchResult, noteBroken } from './loadDataTile';
import { emitter } from '../control/renderUtils';
import { Semaphore } from './semaphore';
import { closeImage, decodeFailed, missingTexture, TextureTileSource } from './TextureTileSource';
import { Throttler } from './throttler';
import {
  type DataTileHeader,
  decodedTileDataSize,
  decodeHeader,
  decodeImage,
  processHeader,
} from '../weather/TileLayerUtils';

export type { AllocToken, FetchResult };

/**
 * `tex` is declared in the failed case too, so that it can be read before `valid` is checked.
 */
type DataTile =
  | { valid: true; header: DataTileHeader; tex: WebGLTexture }
  | { valid: false; tex?: undefined; _debugMessage: string };

type PlainTile = { valid: true; tex: WebGLTexture } | { valid: false; tex?: undefined; message: string };

export type DataTileToken = AllocToken<DataTile & { url: string }>;
export type PlainTileToken = AllocToken<PlainTile & { url: string }>;

/** See `outlastTrouble`. Whoever misses the tile hears of each failure. */
function insistOnTile<Result extends { valid: true } | Failure>(
  url: string,
  load: () => Promise<Result>,
  signal?: AbortSignal,
): Promise<Result> {
  // Failures that are not final are emitted one by one: a tile that fails three times and then
  // arrives emits three events.
  return outlastTrouble(async () => {
    const result = await load();
    if (!result.valid && !result.isFinal && !signal?.aborted) emitter.emit('tileFailed', url);
    return result;
  }, signal);
}

/** Asks until the picture is there. */
export const fetchImageBlob = (url: string, signal?: AbortSignal): Promise<FetchResult> =>
  insistOnTile(url, () => fetchBlob(authParams.addTileAuthParams(url), signal), signal);

/** The header and the bare grid of a whole data tile. */
export async function extractTileHeader(
  image: DecodedImage,
): Promise<{ image: ImageBitmap; header: DataTileHeader }> {
  const pixels = await getImageData(image);
  return {
    image: await decodeImage(pixels),
    header: processHeader(decodeHeader(pixels, image.width)),
  };
}

/** Decoded data tiles with their headers, shared by everything that draws or reads them. */
export class TileLayerSource extends TextureTileSource<DataTile> {
  constructor() {
    super({ ident: 'TileLayerSource' });
  }

  init(map: TesseraMap): void {
    this.start(map.engineMap);
  }

  /** The same as `awaitLoad`. */
  awaitTile(url: string, signal?: AbortSignal): Promise<DataTileToken> {
    return this.awaitLoad(url, signal);
  }

  protected async load(url: string, signal: AbortSignal): Promise<DataTile> {
    const fail = (_debugMessage: string): DataTile => ({ valid: false, _debugMessage });
    const request = async () => {
      const answer = await requestDataTile(url, signal);
      const problem = answer.valid ? undefined : answer.decodingError;
      // Reported on each attempt, even when a later one brings the tile.
      if (problem !== undefined) this.reportDecoding(new Error(problem), url);
      return answer;
    };
    const loaded = await insistOnTile(url, request, signal);
    if (!loaded.valid) return fail(loaded.message);
    // The load may have taken many attempts, so the tile can have become unwanted and the context
    // lost meanwhile.
    if (signal.aborted) return fail('Aborted');
    if (!this.isContextUsable) return fail('Missing WebGL context');
    const tex = this.upload((gl) => {
      const size = decodedTileDataSize;
      // WebGL takes `size` x `size` x 4 bytes from the grid; a shorter one would be an error and
      // leave the texture without its data.
      gl.texImage2D(gl.TEXTURE_2D, 0, gl.RGBA, size, size, 0, gl.RGBA, gl.UNSIGNED_BYTE, loaded.grid);
    });
    return tex ? { valid: true, header: loaded.header, tex } : fail(missingTexture);
  }
}

const decodesAtOnce = 4;
/** Ten uploads a frame. */
const uploadWeight = 1 / 10;

/** Plain picture tiles as textures: base map and masks. */
export class SimpleTileSource extends TextureTileSource<PlainTile> {
  /**
   * Held for decoding alone, so slow downloads do not take up its places.
   */
  private readonly semaphore = new Semaphore(decodesAtOnce);
  /**
   * Made in `init`, since a `Throttler` starts its interval at once and a source is created as
   * soon as the module loads.
   */
  private throttler: Throttler | null = null;
  private readonly onRender = () => this.throttler?.onNewFrame();

  constructor() {
    super({ ident: 'SimpleTileSource' });
  }

  init(engineMap: EngineMap): void {
    this.start(engineMap);
    this.throttler ??= new Throttler();
    engineMap.on('render', this.onRender);
  }

  override dispose(): void {
    this.engineMap?.off('render', this.onRender);
    super.dispose();
    // Resumes the loads that still wait for a frame, so that each gets to its `finally` and closes
    // its image.
    this.throttler?.dispose();
  }

  protected async load(url: string, signal: AbortSignal): Promise<PlainTile> {
    const fail = (message: string): PlainTile => ({ valid: false, message });
    const loaded = await outlastTrouble(() => this.loadImage(url, signal), signal);
    if (!loaded.valid) return fail(loaded.message);
    const { image } = loaded;
    try {
      // Also resolves on abort, hence the check after it. The priorities are equal, so uploads
      // keep their order: of 25 waiting pictures, 10, 10 and 5 go up in three frames.
      if (!signal.aborted) await this.throttler?.awaitThrottled(signal, 0, uploadWeight);
      if (signal.aborted) return fail('aborted');
      if (!this.isContextUsable) return fail('context lost');

      const tex = this.upload((gl) =>
        gl.texImage2D(gl.TEXTURE_2D, 0, gl.RGBA, gl.RGBA, gl.UNSIGNED_BYTE, image),
      );
      return tex ? { valid: true, tex } : fail(missingTexture);
    } finally {
      closeImage(image);
    }
  }

  private async loadImage(
    url: string,
    signal: AbortSignal,
  ): Promise<{ valid: true; image: DecodedImage } | Failure> {
    // Made anew for each attempt. `noteBroken` below needs this same address, as `fetchBlob` looks
    // it up to bypass the browser's cache.
    const address = authParams.addTileAuthParams(url);
    const fetched = await fetchBlob(address, signal);
    if (!fetched.valid) return fetched;
    await this.semaphore.enter();
    try {
      const image = signal.aborted ? null : await this.decode(fetched.blob, url);
      if (image) return { valid: true, image };
      // An aborted load has no image either, but that says nothing against the picture.
      if (!signal.aborted) noteBroken(address);
      return { valid: false, message: decodeFailed };
    } finally {
      this.semaphore.exit();
    }
  }
}

/**
 * `TileLayerInterpolator` waits for tiles that others load through this same instance.
 */
export const tileLayerSource = new TileLayerSource();
export const simpleTileSource = new SimpleTileSource();

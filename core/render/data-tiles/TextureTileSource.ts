import { type AllocToken, type EngineMap, getGpuContext, ReferenceCountedCache, runOnGpu } from '@tessera';
import * as errors from '../../foundation/network/errors';
import { Evented } from '../../foundation/events/Evented';
import type { Gl } from '../gl/Gl';
import { type DecodedImage, rawDataToCanvasImageSource } from './imageFetch';

interface TextureTile {
  valid: boolean;
  tex?: WebGLTexture;
}

export const missingTexture = 'Failed to create WebGL texture.';
export { decodeFailed } from './loadDataTile';

/** Tiles by their address that are textures of the map's GPU context, loaded once for all who ask. */
export abstract class TextureTileSource<Tile extends TextureTile> extends Evented<{
  keydeleted: [url: string];
}> {
  protected engineMap: EngineMap | null = null;
  private cache: ReferenceCountedCache<string, Tile & { url: string }> | null = null;
  private isDisposed = false;
  private hasReportedDecoding = false;

  protected abstract load(url: string, signal: AbortSignal): Promise<Tile>;

  /** Uploads go to this map's context from now on. */
  protected start(engineMap: EngineMap): void {
    this.checkDisposed();
    this.engineMap = engineMap;
    this.cache ??= new ReferenceCountedCache<string, Tile & { url: string }>(
      (url) => url,
      async (url, signal) => ({ ...(await this.load(url, signal)), url }),
      (tile) => {
        this.emit('keydeleted', tile.url);
        if (tile.tex) this.gl?.deleteTexture(tile.tex);
      },
    );
  }

  /** Loads the tile; every token has to come back through `free`, also that of an invalid tile. */
  async get(url: string, signal?: AbortSignal): Promise<AllocToken<Tile & { url: string }>> {
    return this.requireCache().get(url, signal);
  }

  /** Waits for a tile that somebody else loads. */
  async awaitLoad(url: string, signal?: AbortSignal): Promise<AllocToken<Tile & { url: string }>> {
    return this.requireCache().awaitLoad(url, signal);
  }

  free(token: AllocToken<Tile & { url: string }>): void {
    this.requireCache().free(token);
  }

  dispose(): void {
    this.checkDisposed();
    this.cache?.dispose();
    this.isDisposed = true;
    this.engineMap = null;
  }

  protected get gl(): Gl | null {
    return this.engineMap && getGpuContext(this.engineMap);
  }

  /** Null when the context is gone or gives no texture. */
  protected upload(fill: (gl: Gl) => void): WebGLTexture | null {
    return runOnGpu(this.engineMap!, (gl) => {
      const texture = gl.createTexture();
      if (!texture) return null;
      gl.bindTexture(gl.TEXTURE_2D, texture);
      gl.pixelStorei(gl.UNPACK_PREMULTIPLY_ALPHA_WEBGL, false);
      gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_MIN_FILTER, gl.LINEAR);
      gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_MAG_FILTER, gl.LINEAR);
      gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_WRAP_S, gl.CLAMP_TO_EDGE);
      gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_WRAP_T, gl.CLAMP_TO_EDGE);
      fill(gl);
      return texture;
    });
  }

  protected get isContextUsable(): boolean {
    return this.gl !== null && !this.gl.isContextLost();
  }

  /** Null for what is no picture; the first such answer of a run is reported, without the tokens of its address. */
  protected async decode(blob: Blob, url: string): Promise<DecodedImage | null> {
    try {
      return await rawDataToCanvasImageSource(blob);
    } catch (error) {
      this.reportDecoding(error as Error, url);
      return null;
    }
  }

  protected reportDecoding(error: Error, url: string): void {
    if (this.hasReportedDecoding) return;
    this.hasReportedDecoding = true;
    const [address] = url.split('?');
    errors.logError('tileLayerSource', error.message, error, { url: address });
  }

  private checkDisposed(): void {
    if (this.isDisposed) throw new Error('Attempted to use a disposed TileLayerSource.');
  }

  private requireCache() {
    this.checkDisposed();
    if (!this.cache) throw new Error('Attempted to use an uninitialized TileLayerSource.');
    return this.cache;
  }
}

export function closeImage(image: DecodedImage | null): void {
  if (image && 'close' in image) image.close();
}

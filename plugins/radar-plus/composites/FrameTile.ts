import { createPauses, errors, renderUtils, type imageFetch } from '@kovraCore';
import type { TextureMaker } from '../gpu/Gpu';
import { Texture } from '../gpu/Texture';
import type { FrameContext } from './CompositeFrame';
import { decodeTileImage, releaseTileImage } from './decodeTileImage';
import type { Tile } from './tileGeometry';

const createUploadTexture: TextureMaker = (gl) => new Texture(gl, { filter: gl.NEAREST });

/** A server that is down fails for every tile, so each reason is told once. */
const reported = new Set<string>();

function reportFailure(kind: string, error: Error): void {
  const reason = `${kind} ${String(error.cause ?? error.message)}`;
  if (!reported.has(reason)) errors.logError(kind, error.message, error);
  reported.add(reason);
}

/** One tile at one time. Once it is to load it goes on asking for as long as the server may still have an answer. */
export class FrameTile {
  /** `late`: on its way, but nobody waits for it. `missing`: the server has nothing there. */
  state: 'wanted' | 'loading' | 'late' | 'loaded' | 'missing' | 'failed' = 'wanted';
  /** Stays while a newer picture loads, and when that fails. */
  texture: Texture | undefined;
  private controller: AbortController | undefined;

  constructor(
    readonly tile: Tile,
    private readonly frameTimestamp: number,
    private readonly context: FrameContext,
    private readonly onChange: () => void,
  ) {}

  /** Whether it is on its way, or will be asked for again. */
  get isAsking(): boolean {
    return this.controller !== undefined;
  }

  async load(): Promise<void> {
    const { signal } = (this.controller = new AbortController());
    const pause = createPauses(signal);
    const patientUntil = performance.now() + renderUtils.longestStandInMs;
    this.state = 'loading';
    while (!signal.aborted) {
      const outcome = await this.ask(signal);
      if (signal.aborted) return;
      const isFinal = outcome === 'loaded' || (outcome === 'missing' && !this.mayFollow);
      if (isFinal) this.controller = undefined;
      // Mostly the answer after a failure is a better one, and nobody needs to hear of this.
      if (outcome !== 'failed' || performance.now() >= patientUntil) this.enter(outcome);
      if (isFinal) return;
      await pause();
    }
  }

  /** Calls off what is on its way; the next `load` begins anew. */
  forget(): void {
    this.controller?.abort();
    this.controller = undefined;
    this.state = 'wanted';
  }

  destroy(): void {
    this.forget();
    this.returnTexture();
  }

  private enter(state: FrameTile['state']): void {
    if (state === this.state) return;
    this.state = state;
    this.onChange();
  }

  private get mayFollow(): boolean {
    return this.context.mayFollow(this.frameTimestamp, this.tile);
  }

  private async ask(signal: AbortSignal): Promise<'loaded' | 'missing' | 'failed'> {
    const { params, getUrl } = this.context;
    const onSilence = () => this.state === 'loading' && this.enter('late');
    // An answer that says "nothing" may have been kept on the way.
    const cache = this.state === 'missing' ? 'no-cache' : 'default';
    try {
      const url = getUrl(this.frameTimestamp, this.tile);
      const image = await decodeTileImage(url, { signal, cache, onSilence });
      if (signal.aborted) releaseTileImage(image);
      else this.adoptImage(image);
      return image ? 'loaded' : 'missing';
    } catch (error) {
      if (!signal.aborted) reportFailure(params.preprocessor.name, error as Error);
      return 'failed';
    }
  }

  private adoptImage(image: imageFetch.DecodedImage | null): void {
    if (!image) return this.returnTexture();
    try {
      this.context.gpu.run(() => this.preprocess(image));
    } finally {
      releaseTileImage(image);
    }
  }

  private preprocess(image: imageFetch.DecodedImage): void {
    const { gpu, params } = this.context;
    const { cellPx = image.width, channels, preprocessor } = params;
    const picture = gpu.getTexture(createUploadTexture).upload(image);
    this.texture ??= gpu.texturePool.getTexture({ width: cellPx, height: cellPx, channels });
    gpu.setTarget(this.texture);
    gpu.draw(preprocessor, { u_channel0: picture });
  }

  private returnTexture(): void {
    if (this.texture) this.context.gpu.texturePool.returnTexture(this.texture);
    this.texture = undefined;
  }
}

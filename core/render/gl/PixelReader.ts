/*
 * Answers texture reads from a timer, so that callers hold a promise while the work is spread over
 * ticks. Each tick first collects finished batches and then sends the next one from `queue`. Where
 * pack buffers work, a batch moves to `pending` and is answered on a later tick, once its fence
 * has signalled; elsewhere a few requests are read and answered within the tick. The timer runs on
 * until both lists are empty.
 */
import { platform } from '../../foundation/page/rootScope';
import { FramebufferBinder } from './FramebufferBinder';
import { type Gl, isWebGL2 } from './Gl';
import { runGuarded } from './guard';

interface PixelReadRequest {
  texture: WebGLTexture;
  sampleX: number;
  sampleY: number;
  width: number;
  height: number;
  abort: AbortSignal | undefined;
  complete: (bytes: Uint8Array | null) => void;
}

/** A batch that the GPU is writing into a buffer. */
interface PendingRead {
  buffer: WebGLBuffer;
  requests: PixelReadRequest[];
  size: number;
  fence: WebGLSync;
}

const bytesPerPixel = 4;
const tickMs = 17;
const readsPerTick = 4;
const readsPerBatch = 64;

const sizeOf = ({ width, height }: PixelReadRequest) => width * height * bytesPerPixel;

/**
 * Found out once and then kept for all contexts of the page.
 */
let supportsPacking: boolean | undefined;

/** Mali drivers of Android return garbage from pixel-pack buffers. */
function canReadPacked(gl: Gl): gl is WebGL2RenderingContext {
  // Has to come before the kept answer, which says nothing about the generation of this context.
  if (!isWebGL2(gl)) return false;
  if (supportsPacking !== undefined) return supportsPacking;
  try {
    const info = platform === 'android' ? gl.getExtension('WEBGL_debug_renderer_info') : null;
    const name = info ? String(gl.getParameter(info.UNMASKED_RENDERER_WEBGL)) : '';
    supportsPacking = !name.toLowerCase().includes('mali');
  } catch {
    // A failed query counts as no support, and the reads go the direct way.
    supportsPacking = false;
  }
  return supportsPacking;
}

/**
 * Reads small rectangles of textures back without holding up the drawing. A request whose texture can't be read, be it
 * for an abort or a lost context, is answered with null.
 */
export class PixelReader {
  private readonly binder: FramebufferBinder;
  private queue: PixelReadRequest[] = [];
  private pending: PendingRead[] = [];
  private freeBuffers: WebGLBuffer[] = [];
  /** Runs only while there is something to read. */
  private timer: ReturnType<typeof setTimeout> | undefined;
  private isDisposed = false;

  constructor(private readonly gl: Gl) {
    this.binder = new FramebufferBinder(gl);
  }

  /** Four bytes a pixel, rows from `y` on. The texture must live until the answer. */
  readPixels(
    texture: WebGLTexture,
    x: number,
    y: number,
    width: number,
    height: number,
    abort?: AbortSignal,
  ): Promise<Uint8Array | null> {
    if (this.isDisposed) throw new Error('Attempted to read pixels from a disposed PixelReader.');
    if (this.gl.isContextLost()) return Promise.resolve(null);
    return new Promise((complete) => {
      this.queue.push({ texture, sampleX: x, sampleY: y, width, height, abort, complete });
      // Requests made before the timer fires share its tick, and so can share a batch.
      this.timer ??= setTimeout(this.tick);
    });
  }

  dispose(): void {
    if (this.isDisposed) return;
    this.isDisposed = true;
    // Batches already with the GPU still get their bytes: the running timer goes on and cleans up
    // once none is left. With none pending, queued requests are answered null right here.
    if (!this.pending.length) this.cleanUp();
  }

  private readonly tick = (): void => {
    // Cleared first, so that a tick that ends without work lets the next request start a new
    // timer.
    this.timer = undefined;
    const { gl } = this;
    // This empties both lists, so the steps below find nothing to ask of the lost context.
    if (gl.isContextLost()) this.giveUp();
    // Collecting before serving lets the next batch take a buffer that has just become free.
    if (canReadPacked(gl)) this.collectFinished(gl);
    if (this.isDisposed && !this.pending.length) {
      this.cleanUp();
      return;
    }
    this.serveQueue();
    if (this.queue.length || this.pending.length) this.timer = setTimeout(this.tick, tickMs);
  };

  private serveQueue(): void {
    const { gl } = this;
    // Answers aborted requests while filtering them out. An abort after sending has no effect; the
    // bytes are delivered anyway.
    const isWanted = ({ abort, complete }: PixelReadRequest) => {
      if (abort?.aborted) complete(null);
      return !abort?.aborted;
    };
    this.queue = this.queue.filter(isWanted);
    if (!this.queue.length) return;
    const batch = this.queue.splice(0, canReadPacked(gl) ? readsPerBatch : readsPerTick);
    try {
      runGuarded(gl, () => (canReadPacked(gl) ? this.readPacked(gl, batch) : this.readNow(batch)));
    } catch (error) {
      console.error('PixelReader: the GPU gave no pixels; they count as missing.', error);
      // Some of the batch may have been answered before the error. Their promises are settled, so
      // this null changes nothing for them.
      for (const { complete } of batch) complete(null);
    }
  }

  private readNow(batch: PixelReadRequest[]): void {
    const { gl } = this;
    this.binder.bind();
    for (const request of batch) {
      const bytes = new Uint8Array(sizeOf(request));
      const { texture, sampleX, sampleY, width, height } = request;
      this.binder.ensureTextureBound(texture);
      // Waits for the GPU to finish, which is why the direct way takes so few requests a tick.
      gl.readPixels(sampleX, sampleY, width, height, gl.RGBA, gl.UNSIGNED_BYTE, bytes);
      request.complete(bytes);
    }
    this.binder.unbind();
  }

  private readPacked(gl: WebGL2RenderingContext, requests: PixelReadRequest[]): void {
    const size = requests.reduce((sum, request) => sum + sizeOf(request), 0);
    const buffer = this.takeBuffer(gl, size);
    this.binder.bind();
    let offset = 0;
    for (const request of requests) {
      const { texture, sampleX, sampleY, width, height } = request;
      this.binder.ensureTextureBound(texture);
      // With a pack buffer bound, the last argument is a byte offset and the call does not wait.
      // Two requests of 2 by 2 pixels land at 0 and 16.
      gl.readPixels(sampleX, sampleY, width, height, gl.RGBA, gl.UNSIGNED_BYTE, offset);
      offset += sizeOf(request);
    }
    this.binder.unbind();
    // While a pack buffer is bound, reads into an array fail, also those of other code on this
    // context.
    gl.bindBuffer(gl.PIXEL_PACK_BUFFER, null);
    const fence = gl.fenceSync(gl.SYNC_GPU_COMMANDS_COMPLETE, 0);
    if (!fence) {
      // The buffer can serve again; the error makes `serveQueue` answer the batch with null.
      this.freeBuffers.push(buffer);
      throw new Error('Failed to create WebGL fence sync.');
    }
    // The fence is later polled without a flush flag, so it must be sent to the GPU here or it
    // might never signal.
    gl.flush();
    this.pending.push({ buffer, requests, size, fence });
  }

  /** Leaves the buffer bound. It gets new storage each time, as a used one would be slow to read. */
  private takeBuffer(gl: WebGL2RenderingContext, size: number): WebGLBuffer {
    const buffer = this.freeBuffers.pop() ?? (gl.createBuffer() as WebGLBuffer | null);
    if (!buffer) throw new Error('Failed to create WebGL buffer.');
    gl.bindBuffer(gl.PIXEL_PACK_BUFFER, buffer);
    gl.bufferData(gl.PIXEL_PACK_BUFFER, size, gl.STREAM_READ);
    return buffer;
  }

  private collectFinished(gl: WebGL2RenderingContext): void {
    this.pending = this.pending.filter(({ buffer, requests, size, fence }) => {
      // A timeout of zero only asks for the state. An unfinished batch stays in the list for the
      // next tick.
      const status = gl.clientWaitSync(fence, 0, 0);
      if (status !== gl.CONDITION_SATISFIED && status !== gl.ALREADY_SIGNALED) return true;
      const bytes = new Uint8Array(size);
      gl.bindBuffer(gl.PIXEL_PACK_BUFFER, buffer);
      gl.getBufferSubData(gl.PIXEL_PACK_BUFFER, 0, bytes);
      gl.bindBuffer(gl.PIXEL_PACK_BUFFER, null);
      gl.deleteSync(fence);
      this.freeBuffers.push(buffer);
      let offset = 0;
      for (const request of requests) {
        const end = offset + sizeOf(request);
        // The answers of a batch are views of one shared memory block, so `bytes.buffer` holds the
        // neighbours' pixels too.
        request.complete(bytes.subarray(offset, end));
        offset = end;
      }
      return false;
    });
  }

  /** Nobody waits for what a lost context will never answer. */
  private giveUp(): void {
    // Pending batches are older than the queue, so this keeps the order of the requests.
    const requests = [...this.pending.flatMap((read) => read.requests), ...this.queue];
    this.pending = [];
    this.queue = [];
    this.freeBuffers = [];
    for (const { complete } of requests) complete(null);
  }

  private cleanUp(): void {
    const { gl } = this;
    clearTimeout(this.timer);
    // `giveUp` replaces the list, so it is held here for the deletion below.
    const buffers = this.freeBuffers;
    this.giveUp();
    if (gl.isContextLost()) return;
    this.binder.dispose();
    for (const buffer of buffers) gl.deleteBuffer(buffer);
  }
}

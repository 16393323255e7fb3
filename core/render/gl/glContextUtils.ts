import { broadcast } from '../../foundation/events/broadcast';
import * as errors from '../../foundation/network/errors';
import type { Gl } from './Gl';
import { emitter } from '../control/renderUtils';

interface Watch {
  tag: string;
  isLost: boolean;
  listening: AbortController;
}

const watches = new WeakMap<Gl['canvas'], Watch>();

function isContextLost(gl: Gl): boolean {
  try {
    return gl.isContextLost();
  } catch {
    return false;
  }
}

/** Reports when the context of this canvas is lost and when it is back; `tag` names it in the reports. */
export function watchContext(gl: Gl, tag: string): void {
  const { canvas } = gl;
  const known = watches.get(canvas);
  if (known) {
    known.tag = tag;
    return;
  }
  const watch: Watch = { tag, isLost: false, listening: new AbortController() };
  watches.set(canvas, watch);
  const listen = (type: string, listener: (event: Event) => void) =>
    canvas.addEventListener(type, listener, { signal: watch.listening.signal });

  listen('webglcontextlost', (event) => {
    // Without this the browser does not bring the context back.
    event.preventDefault();
    queueMicrotask(() => {
      if (watch.isLost || !isContextLost(gl)) return;
      watch.isLost = true;
      emitter.emit('contextLost', watch.tag);
      broadcast.emit('glContextLost');
      errors.logError(watch.tag, 'Canvas context is lost');
    });
  });
  listen('webglcontextrestored', () => {
    watch.isLost = false;
    requestAnimationFrame(() => {
      if (isContextLost(gl)) return;
      emitter.emit('contextRestored', watch.tag);
      broadcast.emit('glContextRestored');
      errors.logError(watch.tag, 'Canvas context is restored');
    });
  });
}

/** A context that its owner gives up is no loss to report. */
export function unwatchContext({ canvas }: Gl): void {
  watches.get(canvas)?.listening.abort();
  watches.delete(canvas);
}

/*
 * Runs the reader that an order names and posts back its result.
 */
import { longFileReaders, type LongFileOrder } from './longFiles';

addEventListener('message', ({ data: { kind, text } }: MessageEvent<LongFileOrder>) =>
  postMessage(longFileReaders[kind](text)),
);

/*
 * Condenses each XML text it receives and hands the positions' buffer over without copying.
 */
import { condenseXML } from './condenseXML';

addEventListener('message', ({ data }: MessageEvent<string>) => {
  const condensed = condenseXML(data);
  (postMessage as (message: unknown, transfer: Transferable[]) => void)(condensed, [
    condensed.positions.buffer,
  ]);
});

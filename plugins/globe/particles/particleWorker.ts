import { serveTasks } from '../../shared/map/worker-pool/index';
import { type StreamRequest, traceStreamlines } from './streamlines';

serveTasks(function* (request: StreamRequest) {
  for (const tile of traceStreamlines(request)) yield { result: tile, transfer: [tile.vertices.buffer] };
});

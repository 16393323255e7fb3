import { RequestError, type SandboxRequest } from './routes';

const highestZoom = 18;

/** Reads the tile of a route; `y` may carry the file's ending. */
export function readTile({ params }: SandboxRequest): { z: number; x: number; y: number } {
  const [z, x, y] = [Number(params.z), Number(params.x), Number.parseInt(params.y ?? '', 10)];
  const count = 2 ** z;
  const isWhole = [z, x, y].every(Number.isInteger);
  if (!isWhole || z < 0 || z > highestZoom || x < 0 || x >= count || y < 0 || y >= count) {
    throw new RequestError(404, `There is no tile ${params.z}/${params.x}/${params.y}`);
  }
  return { z, x, y };
}

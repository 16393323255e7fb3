import { importExtra } from './importExtra.ts';
import { latToY, lonToX, type Line } from './geometry.ts';

type Column = Int32Array | Int16Array | Int8Array;
type Table = (name: string) => Column;

/** Opens a file of shorelines or rivers as shipped with the Generic Mapping Tools. */
export async function openTable(path: string): Promise<Table> {
  const { default: reader } = await importExtra('h5wasm/node');
  await reader.ready;
  const file = new reader.File(path, 'r');
  return (name) => file.get(name).value;
}

/** The files cut the world into square bins; yields each segment with its place in degrees east and north. */
function* readSegments(table: Table) {
  const binDegrees = table('Bin_size_in_minutes')[0]! / 60;
  const columns = table('N_bins_in_360_longitude_range')[0]!;
  const counts = table('N_segments_in_a_bin');
  const firstSegments = table('Id_of_first_segment_in_a_bin');
  const firstPoints = table('Id_of_first_point_in_a_segment');
  const lons = table('Relative_longitude_from_SW_corner_of_bin');
  const lats = table('Relative_latitude_from_SW_corner_of_bin');
  for (let bin = 0; bin < counts.length; bin++) {
    const west = (bin % columns) * binDegrees;
    const south = 90 - (Math.floor(bin / columns) + 1) * binDegrees;
    for (let i = 0; i < counts[bin]!; i++) {
      const segment = firstSegments[bin]! + i;
      const read = (count: number) => {
        const points: Line = [];
        for (let p = firstPoints[segment]!; p < firstPoints[segment]! + count; p++) {
          points.push(
            west + ((lons[p]! & 0xffff) / 0xffff) * binDegrees,
            south + ((lats[p]! & 0xffff) / 0xffff) * binDegrees,
          );
        }
        return points;
      };
      yield { segment, read };
    }
  }
}

function project(degrees: Line): Line {
  return degrees.map((value, i) => (i % 2 ? latToY(value) : lonToX(value)));
}

export interface Shore {
  ring: Line;
  /** 1 land, 2 lake, 3 island in a lake, 4 pond on it. */
  level: number;
}

const groundingLine = 6;

/** Antarctica runs round the pole: its line starts and ends at the date line and is closed along the map's edge. */
function closeAtPole(ring: Line): Line {
  const step = Math.sign(ring.at(-2)! - ring[0]!) * 360;
  const cut = ring.findIndex(
    (lon, i) => i % 2 === 0 && Math.floor((lon + 180) / 360) !== Math.floor((ring[0]! + 180) / 360),
  );
  const border = Math.round((ring[cut]! - 180) / 360) * 360 + 180;
  const lat = ring[cut + 1]!;
  const rest = ring.slice(0, cut).map((value, i) => (i % 2 ? value : value + step));
  return [border, lat, ...ring.slice(cut), ...rest, border + step, lat, border + step, -89.9, border, -89.9];
}

/** Joins the pieces of each shoreline to closed rings. Rings that cross the date line go on beyond 0 or 1. */
export function readShores(table: Table): Shore[] {
  const embedded = table('Embedded_npts_levels_exit_entry_for_a_segment');
  const polygons = table('Id_of_GSHHS_ID');
  const shores: Shore[] = [];
  const pieces = new Map<number, { level: number; byStart: Map<string, Line> }>();
  // Points lie on a grid, so their whole steps tell whether two ends meet.
  const stepsPerDegree = (0xffff * 60) / table('Bin_size_in_minutes')[0]!;
  const keyOf = (lon: number, lat: number) => {
    const steps = Math.round((((lon % 360) + 360) % 360) * stepsPerDegree) % (360 * stepsPerDegree);
    return `${steps} ${Math.round(lat * stepsPerDegree)}`;
  };

  for (const { segment, read } of readSegments(table)) {
    const info = embedded[segment]!;
    const level = (info >> 6) & 7;
    if (level === groundingLine) continue;
    const points = read(info >> 9);
    // Most lie in one bin; a headland that just reaches into a bin comes as a ring of its own, too.
    if (keyOf(points[0]!, points[1]!) === keyOf(points.at(-2)!, points.at(-1)!)) {
      shores.push({ ring: project(points), level });
      continue;
    }
    const id = polygons[segment]!;
    if (!pieces.has(id)) pieces.set(id, { level, byStart: new Map() });
    pieces.get(id)!.byStart.set(keyOf(points[0]!, points[1]!), points);
  }

  let broken = 0;
  for (const { level, byStart } of pieces.values()) {
    while (byStart.size) {
      const [firstKey, first] = byStart.entries().next().value!;
      byStart.delete(firstKey);
      const ring = [...first];
      for (;;) {
        const key = keyOf(ring.at(-2)!, ring.at(-1)!);
        if (key === firstKey) break;
        const next = byStart.get(key);
        if (!next) {
          broken++;
          break;
        }
        byStart.delete(key);
        const turn = Math.round((ring.at(-2)! - next[0]!) / 360) * 360;
        for (let i = 2; i < next.length; i += 2) ring.push(next[i]! + turn, next[i + 1]!);
      }
      const isRoundPole = Math.abs(ring.at(-2)! - ring[0]!) > 180;
      shores.push({ ring: project(isRoundPole ? closeAtPole(ring) : ring), level });
    }
  }
  if (broken) console.warn(`readShores: ${broken} rings do not close`);
  return shores;
}

/** Rivers with their rank: 1 for the great ones, more for smaller ones. */
export function readRivers(table: Table): { line: Line; rank: number }[] {
  const counts = table('N_points_for_a_segment');
  const ranks = table('Hierarchial_level_of_a_segment');
  return [...readSegments(table)].map(({ segment, read }) => ({
    line: project(read(counts[segment]!)),
    rank: ranks[segment]!,
  }));
}

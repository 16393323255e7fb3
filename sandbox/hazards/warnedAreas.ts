import { setImmediate as letOthersRun } from 'node:timers/promises';
import type { Position } from 'geojson';
import { forEachPoint } from '../world/atmosphere/air';
import { createGround, readGrounds, unpackGround } from '../world/ground';
import { toLatitude } from '../world/mercator';
import { createMoisture, readMoisture } from '../world/atmosphere/moisture';
import { getMoment } from '../world/moment';
import { patternNames } from '../world/atmosphere/patterns';
import { hourMs } from '../world/atmosphere/systems';
import { landShareAt } from '../world/terrain';
import { isInRings, roundPosition, traceOutlines } from './outlines';
import { severities, warningKinds, type WarningType } from './warningKinds';

export interface WarnedArea {
  id: string;
  type: WarningType;
  severity: (typeof severities)[number];
  start: number;
  end: number;
  polygons: Position[][][];
  /** Where its sign stands. */
  marks: Position[];
}

// The weather is judged at the nodes of a grid over the square world map, between 75° north and 57° south.
const columns = 256;
const top = 45;
const rows = 133;
/** Outlines are drawn on a grid that is finer by this, for the sake of the coasts. */
const fineness = 6;
const stepHours = 6;
const steps = 24 / stepHours;

const toLon = (column: number) => (column / columns) * 360 - 180;
const toLat = (row: number) => toLatitude((top + row) / columns);

/** For each node the highest level of a day, and as bits the steps in which there is a warning. */
interface Judgement {
  type: WarningType;
  levels: Float32Array;
  times: Uint8Array;
}

async function judgeDay(midnight: number): Promise<Judgement[]> {
  const grounds = readGrounds(
    Float64Array.from({ length: rows }, (_, row) => toLat(row)),
    Float64Array.from({ length: columns }, (_, column) => toLon(column)),
  );
  const judgements = (Object.keys(warningKinds) as WarningType[]).map((type) => ({
    type,
    levels: new Float32Array(rows * columns),
    times: new Uint8Array(rows * columns),
  }));
  const [ground, water] = [createGround(), createMoisture()];
  const window = { size: columns, left: 0, top, columns, rows, nodesPerPoint: 1 };
  for (let step = 0; step < steps; step++) {
    const moment = getMoment(midnight + (step + 0.5) * stepHours * hourMs);
    forEachPoint(moment, window, patternNames, (air, node) => {
      unpackGround(grounds, node, ground);
      if (ground.continent < 0.01 && !ground.coast) return;
      // A node off the coast stands for the land next to it.
      ground.land = 1;
      readMoisture(air, ground, moment, water);
      for (const { type, levels, times } of judgements) {
        const level = warningKinds[type](water, air, ground);
        if (level > levels[node]!) levels[node] = level;
        if (level >= 1) times[node]! |= 1 << step;
      }
    });
    // Weather tiles wait in the same worker.
    await letOthersRun();
  }
  return judgements;
}

/** The groups of warned nodes that touch one another. */
function findPatches(levels: Float32Array): number[][] {
  const open = new Set<number>();
  levels.forEach((level, node) => level >= 1 && open.add(node));
  const patches: number[][] = [];
  for (const first of open) {
    open.delete(first);
    const patch = [first];
    for (const node of patch) {
      for (const right of [-1, 0, 1]) {
        if (Math.floor((node + right) / columns) !== Math.floor(node / columns)) continue;
        for (const down of [-columns, 0, columns]) {
          if (open.delete(node + down + right)) patch.push(node + down + right);
        }
      }
    }
    if (patch.length > 2) patches.push(patch);
  }
  return patches;
}

/** The levels of one patch on the fine grid around it, and the share of land there. */
function refinePatch(patch: number[], levels: Float32Array) {
  const span = (values: number[], count: number) =>
    [Math.max(Math.min(...values) - 1, 0), Math.min(Math.max(...values) + 1, count)] as const;
  const [west, east] = span(
    patch.map((node) => node % columns),
    columns,
  );
  const [north, south] = span(
    patch.map((node) => Math.floor(node / columns)),
    rows - 1,
  );
  const own = new Set(patch);
  const readNode = (row: number, column: number) => {
    const node = row * columns + Math.min(column, columns - 1);
    return levels[node]! < 1 || own.has(node) ? levels[node]! : 0;
  };

  const width = (east - west) * fineness;
  const fine = new Float32Array(width * (south - north) * fineness);
  const land = new Float32Array(fine.length);
  const lats = Array.from({ length: fine.length / width }, (_, y) => toLat(north + (y + 0.5) / fineness));
  for (let row = north; row < south; row++) {
    for (let column = west; column < east; column++) {
      const [a, b] = [readNode(row, column), readNode(row, column + 1)];
      const [c, d] = [readNode(row + 1, column), readNode(row + 1, column + 1)];
      if (Math.max(a, b, c, d) < 0.9) continue;
      for (let i = 0; i < fineness * fineness; i++) {
        const [x, y] = [
          (column - west) * fineness + (i % fineness),
          (row - north) * fineness + Math.floor(i / fineness),
        ];
        const [right, down] = [((x % fineness) + 0.5) / fineness, ((y % fineness) + 0.5) / fineness];
        fine[y * width + x] = (a + (b - a) * right) * (1 - down) + (c + (d - c) * right) * down;
        land[y * width + x] = landShareAt(lats[y]!, toLon(column + right));
      }
    }
  }
  const locate = (x: number, y: number) =>
    roundPosition(toLon(west + x / fineness), toLat(north + y / fineness));
  return { fine, land, width, locate };
}

/** One area for each severity of a patch; a graver one is cut out of the milder one around it. */
function outlinePatch(patch: number[], { type, levels, times }: Judgement, midnight: number): WarnedArea[] {
  const { fine, land, width, locate } = refinePatch(patch, levels);
  const locateNode = (node: number) =>
    roundPosition(toLon(node % columns), toLat(Math.floor(node / columns)));
  const highest = Math.max(...patch.map((node) => levels[node]!));
  return severities.slice(0, Math.floor(highest)).flatMap((severity, rank) => {
    const measureDepth = (level: number) =>
      Math.min(level - rank - 1, severity === 'E' ? 1 : rank + 2 - level);
    const depths = fine.map((level, i) => Math.min(measureDepth(level), land[i]! - 0.4));
    const polygons = traceOutlines(depths, width, locate);
    if (!polygons.length) return [];

    const reached = patch.filter((node) => levels[node]! >= rank + 1);
    const when = reached.reduce((bits, node) => bits | times[node]!, 0);
    const [first, last] = [Math.log2(when & -when), Math.floor(Math.log2(when))];
    // Signs stand on every other node, where those of overlapping warnings meet.
    const marks = reached
      .filter((node) => (node + Math.floor(node / columns)) % 2 === 0 && measureDepth(levels[node]!) > 0.15)
      .map(locateNode)
      .filter(([lon, lat]) => landShareAt(lat!, lon!) > 0.95 && isInRings(polygons.flat(), lon!, lat!));
    return {
      id: `${severity}${type}-${midnight / hourMs}-${patch[0]}`,
      type,
      severity,
      // A second inside, so that a warning up to midnight is none of the next day.
      start: midnight + first * stepHours * hourMs + 1000,
      end: midnight + (last + 1) * stepHours * hourMs - 1000,
      polygons,
      marks,
    };
  });
}

/** The warnings of the day that begins at a midnight UTC, worked out from its weather. */
export const findWarnedAreas = async (midnight: number): Promise<WarnedArea[]> =>
  (await judgeDay(midnight)).flatMap((judgement) =>
    findPatches(judgement.levels).flatMap((patch) => outlinePatch(patch, judgement, midnight)),
  );

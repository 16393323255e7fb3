import { workerData } from 'node:worker_threads';

/**
 * Memory that the server and its workers share, so that none works out again what another one knows. What belongs to
 * times lies in rings; parts that nobody has written yet take no space.
 */
export interface WorldMemory {
  /** Tables that never change, by name, complete before the workers start. */
  tables: Partial<Record<'noise' | 'terrain', SharedArrayBuffer>>;
  /** For each step of the winds that carry air along: its number once it is complete, 0 before. */
  steeringSteps: Int32Array;
  steerings: Float32Array;
  /** For each slot of the sums, by the size of their grid: its number once somebody uses it, 0 before. */
  sumSlots: Record<SumGridSize, Int32Array>;
  sums: Record<SumGridSize, Int32Array>;
}

export type SumGridSize = 256 | 512;

export const steeringCount = 180;
export const steeringLength = 180 * 91 * 2;
export const sumSlotCount = 160;

const shareIntegers = (length: number) => new Int32Array(new SharedArrayBuffer(length * 4));

const createRings = (): Omit<WorldMemory, 'tables'> => ({
  steeringSteps: shareIntegers(steeringCount),
  steerings: new Float32Array(new SharedArrayBuffer(steeringCount * steeringLength * 4)),
  sumSlots: { 256: shareIntegers(sumSlotCount), 512: shareIntegers(sumSlotCount) },
  sums: { 256: shareIntegers(sumSlotCount * 256 ** 2), 512: shareIntegers(sumSlotCount * 512 ** 2) },
});

export const worldMemory: WorldMemory = (workerData as { worldMemory?: WorldMemory } | null)?.worldMemory ?? {
  tables: {},
  ...createRings(),
};

/** Drops what belongs to times; only while no worker runs. */
export const forgetTimes = () => Object.assign(worldMemory, createRings());

/** A table that the first one who needs it makes for all. */
export const shareTable = (
  name: keyof WorldMemory['tables'],
  make: () => ArrayBufferView,
): SharedArrayBuffer => {
  let table = worldMemory.tables[name];
  if (!table) {
    const { buffer, byteOffset, byteLength } = make();
    table = new SharedArrayBuffer(byteLength);
    new Uint8Array(table).set(new Uint8Array(buffer, byteOffset, byteLength));
    worldMemory.tables[name] = table;
  }
  return table;
};

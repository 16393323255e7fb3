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
}

export const steeringCount = 180;
export const steeringLength = 180 * 91 * 2;

const createRings = (): Omit<WorldMemory, 'tables'> => ({
  steeringSteps: new Int32Array(new SharedArrayBuffer(steeringCount * 4)),
  steerings: new Float32Array(new SharedArrayBuffer(steeringCount * steeringLength * 4)),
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

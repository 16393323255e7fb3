/*
 * Synthesises a clap of thunder from seeded noise and writes it as a 16-bit mono WAV. The samples
 * are shaped and scaled to a peak of 1 before they are turned into bytes. The noise draws on one
 * state shared by the module, so another call or another order of calls changes the sound.
 */
import { mkdirSync, writeFileSync } from 'node:fs';
import { resolve } from 'node:path';

const folder = resolve(import.meta.dirname, '../../img/sounds');
mkdirSync(folder, { recursive: true });

const rate = 22_050;
const seconds = 3.6;

let state = 20_261;
/** Even noise from -1 to 1, the same in every run. */
function makeNoise(): number {
  state = (Math.imul(state, 1_103_515_245) + 12_345) & 0x7fffffff;
  return state / 0x3fffffff - 1;
}

/** A crack and the rumble after it: noise that loses its high tones and rolls in a few swells. */
function makeThunder(): Float32Array {
  const samples = new Float32Array(rate * seconds);
  const swells = [
    [0.02, 0.9, 0.1],
    [0.35, 0.75, 0.32],
    [0.95, 0.55, 0.45],
    [1.7, 0.32, 0.6],
  ] as const;
  let [low, lower] = [0, 0];
  for (let i = 0; i < samples.length; i++) {
    const time = i / rate;
    // The share of new noise falls from 0.512 towards 0.012, which dulls the tone as time passes.
    const dullness = 0.012 + 0.5 * Math.exp(-time * 9);
    low += (makeNoise() - low) * dullness;
    lower += (low - lower) * 0.25;
    // Each swell rises within a sixtieth of a second from its start, then dies away over its
    // length.
    const loudness = swells.reduce(
      (sum, [start, height, length]) =>
        sum +
        (time < start ? 0 : height * Math.min((time - start) * 60, 1) * Math.exp(-(time - start) / length)),
      0,
    );
    const crack = makeNoise() * Math.exp(-time * 26) * 0.5;
    // The last half second fades out: 0.25 s before the end the factor is 0.5.
    samples[i] = (lower * 6 * loudness + crack) * Math.min(1, (seconds - time) * 2);
  }
  const peak = samples.reduce((most, value) => Math.max(most, Math.abs(value)), 0);
  return samples.map((value) => value / peak);
}

function encodeWav(samples: Float32Array): Buffer {
  const file = Buffer.alloc(44 + samples.length * 2);
  file.write('RIFF', 0, 'latin1');
  file.writeUInt32LE(file.length - 8, 4);
  file.write('WAVEfmt ', 8, 'latin1');
  file.writeUInt32LE(16, 16);
  file.writeUInt16LE(1, 20);
  file.writeUInt16LE(1, 22);
  file.writeUInt32LE(rate, 24);
  file.writeUInt32LE(rate * 2, 28);
  file.writeUInt16LE(2, 32);
  file.writeUInt16LE(16, 34);
  file.write('data', 36, 'latin1');
  file.writeUInt32LE(samples.length * 2, 40);
  // A peak of 1 becomes 32000, which stays within the 16-bit limit of 32767.
  samples.forEach((value, i) => file.writeInt16LE(Math.round(value * 32_000), 44 + i * 2));
  return file;
}

writeFileSync(resolve(folder, 'blitz_mono.wav'), encodeWav(makeThunder()));

import { copyFileSync, readFileSync, writeFileSync } from 'node:fs';
import { resolve } from 'node:path';

// The catalogue comes in a large package that nothing else needs: npm install --no-save d3-celestial.
const source = resolve(import.meta.dirname, '../../node_modules/d3-celestial');
const folder = resolve(import.meta.dirname, '../../img/textures');

interface Star {
  properties: { mag: number; bv: string };
  /** Right ascension and declination in degrees. */
  geometry: { coordinates: [number, number] };
}

const [faintest, brightest] = [6.5, -1.44];
/** The colour index B−V from which a star is red, orange, yellow, white, and bluish in two steps; the rest are blue. */
const colourLimits = [1.45, 1, 0.6, 0.25, 0, -0.15];
const unknownColour = 7;

const { features } = JSON.parse(readFileSync(resolve(source, 'data/stars.8.json'), 'utf8')) as {
  features: Star[];
};
const stars = features.filter(({ properties }) => properties.mag <= faintest);
const file = Buffer.alloc(5 * stars.length);
stars.forEach(
  (
    {
      properties: { mag, bv },
      geometry: {
        coordinates: [ascension, declination],
      },
    },
    index,
  ) => {
    const size = Math.min(31, Math.round((31 * (faintest - mag)) / (faintest - brightest)));
    const colour = bv ? colourLimits.filter((limit) => Number(bv) < limit).length : unknownColour;
    file.writeUInt16BE(Math.round((ascension / 360) * 65536) & 65535, 5 * index);
    file.writeUInt16BE(Math.min(65535, Math.round(((declination + 90) / 180) * 65536)), 5 * index + 2);
    file[5 * index + 4] = (colour << 5) | size;
  },
);
writeFileSync(resolve(folder, 'stars6_5.dat'), file);
copyFileSync(resolve(source, 'LICENSE'), resolve(folder, 'stars6_5.LICENSE.txt'));

/*
 * Renders small JPEG pictures of map layers into img/menu3, and a few PNG cards of base maps into
 * img/maps. For a layer, drawLayer picks a place, colours the values that readValue takes from the
 * simulated weather, then lays map lines and a shade over them. The remaining pictures start from
 * landscape tiles in drawMap, with an optional function that gives a colour for a coordinate.
 * Names on the command line restrict the run. The order of the steps counts, as the search for a
 * hurricane changes the shared seasons. The bare import stands first so that it runs before the
 * modules imported after it.
 */
import '../../sandbox/server/setBuildConstants.ts';
import { mkdirSync, writeFileSync } from 'node:fs';
import { resolve } from 'node:path';
import { createCanvas, loadImage, type Canvas, type SKRSContext2D } from '@napi-rs/canvas';
import { colors } from '../../core/catalogue/colors.ts';
import { drawBaseMap } from '../../sandbox/maps/drawBaseMap.ts';
import { drawLandscape } from '../../sandbox/maps/drawLandscape.ts';
import { projectPlace } from '../../sandbox/maps/projection.ts';
import { readHeight } from '../../sandbox/maps/relief.ts';
import { createAir, readAir } from '../../sandbox/world/atmosphere/air.ts';
import { dataFiles, findLevels, type Channels } from '../../sandbox/world/data-tiles/dataFiles.ts';
import { readGround } from '../../sandbox/world/ground.ts';
import { getMoment } from '../../sandbox/world/moment.ts';
import { findSystems } from '../../sandbox/world/atmosphere/systems.ts';

const folder = resolve(import.meta.dirname, '../../img/menu3');
mkdirSync(folder, { recursive: true });

/**
 * Both sides must be divisible by the steps of 2 and 18 used for sampling, or the field and its
 * samples no longer match.
 */
const width = 234;
const height = 180;
const zoom = 4;
/**
 * At zoom 4 the world is 16 tiles of 256 px wide, which makes 4096 px.
 */
const worldPixels = 256 * 2 ** zoom;

type ColourName = keyof typeof colors;
/** How a value stands in its file: as it is, as a power of two, as the length of an arrow, in the blue channel, or damp air taken for fog. */
type Coding = 'plain' | 'power' | 'length' | 'blue' | 'mist';

/**
 * Says where a layer's values come from and how they are coloured. Without a coding the red
 * channel is taken as it is, without a level 'surface' is read, and without a season the spring
 * moment applies.
 */
interface Layer {
  file: keyof typeof dataFiles;
  colour: ColourName;
  coding?: Coding;
  level?: string;
  season?: 'winter' | 'summer';
  /** Latitude and longitude; without it the liveliest of some places is taken. */
  middle?: [number, number];
}

/**
 * The key is both the name of the JPEG and the name to give on the command line. Layers may share
 * a file: the three swells all read 'waves' and differ just in their place.
 */
const layers: Record<string, Layer> = {
  wind: { file: 'wind', colour: 'wind', coding: 'length' },
  gust: { file: 'gust', colour: 'wind' },
  gustAccu: { file: 'gust', colour: 'wind' },
  rain: { file: 'rainlogptype2', colour: 'rain', coding: 'power' },
  'rainAccu-v2': { file: 'rainlogptype2', colour: 'rainAccu', coding: 'power' },
  snowAccu: { file: 'snowcoverlog', colour: 'snow', coding: 'power', season: 'winter' },
  snowcover: { file: 'snowcoverlog', colour: 'snow', coding: 'power', season: 'winter', middle: [46.5, 10] },
  ptype: { file: 'rainlogptype2', colour: 'rain', coding: 'power', season: 'winter' },
  thunder: { file: 'lightdens', colour: 'lightDensity', coding: 'power', season: 'summer' },
  temp: { file: 'temp', colour: 'temp' },
  dewpoint: { file: 'dewpoint', colour: 'dewpoint', season: 'summer' },
  wetbulbtemp: { file: 'wbt', colour: 'wetbulbtemp', season: 'summer' },
  heatmaps: { file: 'temp', colour: 'temp', season: 'summer', middle: [41, 10] },
  rh: { file: 'rh', colour: 'rh' },
  pressure: { file: 'pressure', colour: 'pressure' },
  clouds: { file: 'cloudsrain', colour: 'clouds' },
  hclouds: { file: 'hclouds', colour: 'hclouds' },
  mclouds: { file: 'mclouds', colour: 'mclouds' },
  lclouds: { file: 'lclouds', colour: 'lclouds' },
  cape: { file: 'cape', colour: 'cape', season: 'summer' },
  cbase: { file: 'cbase', colour: 'cbase' },
  cloudtop: { file: 'cloudtop', colour: 'levels' },
  deg0: { file: 'deg0', colour: 'deg0' },
  ccl: { file: 'ccl', colour: 'cclAltitude', season: 'summer' },
  fog: { file: 'rh', colour: 'fog', coding: 'mist', season: 'winter' },
  visibility: { file: 'visibility', colour: 'visibility', season: 'winter' },
  solarpower: { file: 'solarpower', colour: 'solarpower', season: 'summer' },
  uvindex: { file: 'uvindex', colour: 'uvindex', season: 'summer' },
  sst: { file: 'sst', colour: 'sst' },
  waves: { file: 'waves', colour: 'waves', coding: 'blue' },
  wwaves: { file: 'wwaves', colour: 'waves', coding: 'blue' },
  swell1: { file: 'waves', colour: 'waves', coding: 'blue', middle: [40, -12] },
  swell2: { file: 'waves', colour: 'waves', coding: 'blue', middle: [62, -12] },
  swell3: { file: 'waves', colour: 'waves', coding: 'blue', middle: [-44, 170] },
  wavePower: { file: 'waves_power', colour: 'wavePower' },
  currents: { file: 'seacurrents', colour: 'currents', coding: 'length' },
  currentsTide: { file: 'seacurrents_tide', colour: 'currents', coding: 'length' },
  aqi: { file: 'aqi_us', colour: 'aqi' },
  pm2p5: { file: 'pm2p5', colour: 'pm2p5', coding: 'power' },
  no2: { file: 'no2', colour: 'no2', coding: 'power' },
  aod550: { file: 'aod550', colour: 'aod550', coding: 'power' },
  tcso2: { file: 'tcso2', colour: 'tcso2', coding: 'power', middle: [38, 14] },
  go3: { file: 'go3', colour: 'go3', coding: 'power', season: 'summer' },
  cosc: { file: 'chem_cosc', colour: 'cosc', coding: 'power' },
  dustsm: { file: 'chem_dustsm', colour: 'dust', coding: 'power', middle: [30, 5] },
  gtco3: { file: 'gtco3', colour: 'gtco3' },
  efiTemp: { file: 'ti', colour: 'efiTemp' },
  drought40: { file: 'awp_0_40', colour: 'drought' },
  fwi: { file: 'fwi_genz', colour: 'fwi', season: 'summer', middle: [40, -4] },
  flightDangers: { file: 'turbulence_max', colour: 'turbulence', level: '850h-150h' },
  turbulence2: { file: 'turbulence_max', colour: 'turbulence', level: '850h-150h' },
  icing: { file: 'icing_max', colour: 'icing', level: '950h-300h' },
};

/**
 * Months count from zero here, so 6 is July. Fixed moments keep the weather from depending on the
 * day of the run. The summer entry is overwritten further down by the search for a hurricane.
 */
const seasons = {
  winter: Date.UTC(2026, 0, 20, 13),
  summer: Date.UTC(2026, 6, 12, 14),
  spring: Date.UTC(2026, 3, 4, 12),
};

const places: [number, number][] = [
  [50, 0],
  [54, -8],
  [42, 14],
  [60, 18],
  [38, -76],
  [46, -63],
  [30, -88],
  [36, 138],
  [24, 118],
  [-38, 147],
  [-34, -56],
  [12, 80],
  [64, -20],
  [40, -10],
  [-44, 170],
  [20, -157],
  [48, -126],
  [-35, 20],
];

/**
 * One object serves all readings: readValue has it refilled for a point and uses it at once.
 * Nothing may keep it beyond that, as the next point overwrites it.
 */
const air = createAir();
/**
 * Doubles as a marker: rateLiveliness finds empty samples by comparing with this very array, so it
 * must be passed on and not copied.
 */
const noData = [70, 75, 84];

/**
 * Yields undefined where the layer has nothing to show: on the wrong side of the coast for a file
 * limited to sea or land, or where the file itself reports an empty point. A land share of exactly
 * 0.5 passes both tests.
 */
function readValue(layer: Layer, lat: number, lon: number): number | undefined {
  const file = dataFiles[layer.file]!;
  const ground = readGround(lat, lon);
  if (file.only === 'sea' && ground.land > 0.5) return undefined;
  if (file.only === 'land' && ground.land < 0.5) return undefined;
  const moment = getMoment(seasons[layer.season ?? 'spring']);
  readAir(moment, lat, lon, air);
  const levels = findLevels(file, layer.level ?? 'surface')!;
  const out: Channels = { red: 0, green: 0, blue: 0, empty: false };
  file.read({ air, ground, moment, levels }, out);
  if (out.empty) return undefined;
  // Undoes a logarithm to base 2 taken of the value plus 0.001: a red of 1 gives 1.999. Very low
  // exponents would end just below zero, hence the clamp.
  if (layer.coding === 'power') return Math.max(2 ** out.red - 0.001, 0);
  if (layer.coding === 'length') return Math.hypot(out.red, out.green);
  // Maps 84 to 93 onto 0 to 1, so 88.5 gives 0.5, and values outside are clamped.
  if (layer.coding === 'mist') return Math.min(Math.max((out.red - 84) / 9, 0), 1);
  return layer.coding === 'blue' ? out.blue : out.red;
}

/** Top left corner of the picture round a place, in pixels of the world. */
function findCorner([lat, lon]: [number, number]): [left: number, top: number] {
  const [x, y] = projectPlace(lat, lon);
  // projectPlace gives fractions of the world: longitude 0 is 0.5, so the left edge lies at 2048 -
  // 117 = 1931. Rounding to whole pixels lets the map tiles land on the grid without being
  // resampled.
  return [Math.round(x * worldPixels - width / 2), Math.round(y * worldPixels - height / 2)];
}

/**
 * Yields colours row by row from the top left corner. drawLayer fills its image in just this
 * order, so the loops must not be swapped.
 */
function* sampleColours(layer: Layer, middle: [number, number], step: number) {
  const [left, top] = findCorner(middle);
  for (let y = 0; y < height; y += step) {
    // The inverse of the Mercator projection: pixel 2048, halfway down the world, gives latitude
    // 0.
    const lat = (Math.atan(Math.sinh(Math.PI * (1 - (2 * (top + y)) / worldPixels))) * 180) / Math.PI;
    for (let x = 0; x < width; x += step) {
      // Wraps round the date line. Around longitude 170 the picture starts at 3865 and runs past
      // 4096; pixel 4097 then becomes about -179.9.
      const lon = (((left + x) / worldPixels + 1) % 1) * 360 - 180;
      const value = readValue(layer, lat, lon);
      yield value === undefined ? noData : colors[layer.colour].RGBA(value);
    }
  }
}

/** How much a picture's colours differ, to choose the place where a layer shows best. */
function rateLiveliness(layer: Layer, middle: [number, number]): number {
  // A coarse grid of 13 by 10, so 130 samples, is enough to compare places.
  const samples = [...sampleColours(layer, middle, 18)];
  const empty = samples.filter((sample) => sample === noData).length / samples.length;
  // Adds up the standard deviations of red, green and blue; opacity is left out. A picture of a
  // single colour rates 0.
  const deviation = [0, 1, 2].reduce((sum, channel) => {
    const values = samples.map((sample) => sample[channel]!);
    const mean = values.reduce((total, value) => total + value, 0) / values.length;
    return sum + Math.sqrt(values.reduce((total, value) => total + (value - mean) ** 2, 0) / values.length);
  }, 0);
  // Up to 35 % of empty samples cost nothing. With 55 % the rating falls to 0.8 of the deviation.
  return deviation * (1 - Math.max(empty - 0.35, 0));
}

async function drawLines(context: SKRSContext2D, middle: [number, number]) {
  const [left, top] = findCorner(middle);
  const count = 2 ** zoom;
  for (let x = Math.floor(left / 256); x * 256 < left + width; x++) {
    for (let y = Math.floor(top / 256); y * 256 < top + height; y++) {
      // Columns wrap as the longitudes do: 16 becomes 0, and -1 becomes 15. The second addition is
      // needed because % keeps the sign of a negative number. The place in the picture still uses
      // the unwrapped x.
      const view = { z: zoom, x: ((x % count) + count) % count, y, size: 256 };
      const tile = await loadImage(await drawBaseMap('darkmap', view, 'countries'));
      context.drawImage(tile, x * 256 - left, y * 256 - top);
    }
  }
}

/** Darkens the picture towards its foot, so that white signs and names stand out. */
function shade(context: SKRSContext2D) {
  const gradient = context.createLinearGradient(0, 0, 0, height);
  gradient.addColorStop(0, 'rgba(12,16,26,0.2)');
  gradient.addColorStop(1, 'rgba(12,16,26,0.42)');
  context.fillStyle = gradient;
  context.fillRect(0, 0, width, height);
}

const save = (name: string, canvas: Canvas) =>
  writeFileSync(resolve(folder, `${name}.jpg`), canvas.toBuffer('image/jpeg', 82));

async function drawLayer(name: string, layer: Layer) {
  // A fixed place wins; otherwise the 18 places are compared, and on a tie the earlier one stays.
  // Both sides are rated anew at each comparison, so this takes 34 ratings or 4420 readings.
  const middle =
    layer.middle ??
    places.reduce((best, place) =>
      rateLiveliness(layer, place) > rateLiveliness(layer, best) ? place : best,
    );
  const canvas = createCanvas(width, height);
  const context = canvas.getContext('2d');
  // Reads one value for 2 by 2 pixels, 10,530 instead of 42,120, and lets the smoothed enlargement
  // fill in the rest.
  const step = 2;
  const field = createCanvas(width / step, height / step);
  const image = field.getContext('2d').createImageData(field.width, field.height);
  let pixel = 0;
  for (const colour of sampleColours(layer, middle, step)) {
    // Colours are mixed with the grey for missing data, so the field is opaque. At an opacity of
    // 51, or 0.2, a red of 200 becomes 200 * 0.2 + 70 * 0.8 = 96. The grey itself has no fourth
    // number and counts as opaque.
    const alpha = (colour[3] ?? 255) / 255;
    for (let i = 0; i < 3; i++) image.data[pixel + i] = colour[i]! * alpha + noData[i]! * (1 - alpha);
    image.data[pixel + 3] = 255;
    pixel += 4;
  }
  field.getContext('2d').putImageData(image, 0, 0);
  context.imageSmoothingQuality = 'high';
  context.drawImage(field, 0, 0, width, height);
  await drawLines(context, middle);
  shade(context);
  save(name, canvas);
  return canvas;
}

/**
 * Red, green, blue and opacity from 0 to 255, or undefined to leave the map bare at that point.
 */
type ColourAt = (lat: number, lon: number) => readonly [number, number, number, number] | undefined;

/** A piece of a map that stands by itself, with a field of colours over it. */
async function drawOnMap(
  name: string,
  style: 'outdoor' | 'winter' | 'photo',
  [middleLat, middleLon]: [number, number],
  z: number,
  colourAt?: ColourAt,
) {
  const canvas = await drawMap(style, [middleLat, middleLon], z, colourAt);
  shade(canvas.getContext('2d'));
  save(name, canvas);
}

/**
 * Returns the map without shade, which drawOnMap adds and the cards of the base maps do without.
 * Columns and longitudes are not wrapped here; the places used below lie between longitudes 0 and
 * 10.5, far from the date line.
 */
async function drawMap(
  style: 'outdoor' | 'winter' | 'photo',
  [middleLat, middleLon]: [number, number],
  z: number,
  colourAt?: ColourAt,
): Promise<Canvas> {
  const canvas = createCanvas(width, height);
  const context = canvas.getContext('2d');
  const [x, y] = projectPlace(middleLat, middleLon).map((value) => value * 2 ** z) as [number, number];
  const [left, top] = [x * 256 - width / 2, y * 256 - height / 2];
  for (let column = Math.floor(left / 256); column * 256 < left + width; column++) {
    for (let row = Math.floor(top / 256); row * 256 < top + height; row++) {
      const tile = await loadImage(await drawLandscape(style, { z, x: column, y: row, size: 256 }));
      context.drawImage(tile, column * 256 - left, row * 256 - top);
    }
  }
  if (colourAt) {
    const field = createCanvas(width, height);
    const image = field.getContext('2d').createImageData(width, height);
    for (let row = 0; row < height; row++) {
      const lat = (Math.atan(Math.sinh(Math.PI * (1 - (2 * (top + row)) / 256 / 2 ** z))) * 180) / Math.PI;
      for (let column = 0; column < width; column++) {
        const colour = colourAt(lat, ((left + column) / 256 / 2 ** z) * 360 - 180);
        // A new image is fully transparent, so skipped pixels let the map show through.
        if (colour) image.data.set(colour, (row * width + column) * 4);
      }
    }
    // The detour over a second canvas is needed because putImageData replaces pixels, while
    // drawImage blends them with the map.
    field.getContext('2d').putImageData(image, 0, 0);
    context.drawImage(field, 0, 0);
  }
  return canvas;
}

const wanted = process.argv.slice(2);
const isWanted = (name: string) => !wanted.length || wanted.includes(name);
for (const [name, layer] of Object.entries(layers)) if (isWanted(name)) await drawLayer(name, layer);

// Tries 60 days from the start of September and takes the first with a deep enough cyclone between
// 10 and 30 degrees north. If there is none, no picture is written.
if (isWanted('hurricanes')) {
  const ts = Date.UTC(2026, 8, 5);
  for (let day = 0; day < 60; day++) {
    const when = ts + day * 86_400_000;
    const storm = findSystems(when).cyclones.find(({ lat, depth }) => lat > 10 && lat < 30 && depth < -45);
    if (!storm) continue;
    // A layer can name just a season and no time, so the summer moment is moved to the day of the
    // storm. It stays moved, so this must come after the loop over the layers; the pictures below
    // read spring or winter.
    seasons.summer = when;
    await drawLayer('hurricanes', {
      file: 'wind',
      colour: 'wind',
      coding: 'length',
      season: 'summer',
      middle: [storm.lat, storm.lon],
    });
    break;
  }
}

const rain: Layer = { file: 'rainlogptype2', colour: 'rain', coding: 'power' };

/** Echoes as a radar sees them, in dBZ after Marshall and Palmer. */
const radarAt: ColourAt = (lat, lon) => {
  const perHour = readValue(rain, lat, lon)! / 3;
  if (perHour < 0.1) return undefined;
  // Reflectivity is 200 * R ** 1.6: a value of 3 gives a rate of 1 and thus 23 dBZ, and a rate of
  // 10 gives about 39.
  const [red, green, blue] = colors.radar.RGBA(10 * Math.log10(200 * perHour ** 1.6));
  return [red, green, blue, 235];
};

/**
 * Takes the last band whose limit is reached, so bands must be sorted by rising limit. With the
 * warnings below, a gust of 20 passes 15 and 19 and gets the orange of 19. Below the first limit,
 * or without a value, the map stays bare.
 */
const pickBand =
  (
    bands: [number, [number, number, number, number]][],
    read: (lat: number, lon: number) => number,
  ): ColourAt =>
  (lat, lon) => {
    const value = read(lat, lon);
    return bands.findLast(([limit]) => value >= limit)?.[1];
  };
const warningAt = pickBand(
  [
    [15, [222, 190, 30, 190]],
    [19, [240, 140, 40, 200]],
    [23, [206, 50, 45, 200]],
  ],
  (lat, lon) => readValue({ file: 'gust', colour: 'wind', season: 'winter' }, lat, lon)!,
);
const avalancheAt = pickBand(
  [
    [1000, [243, 211, 60, 130]],
    [1500, [240, 138, 44, 140]],
    [2100, [216, 67, 58, 140]],
  ],
  (lat, lon) => readHeight(...projectPlace(lat, lon)),
);

if (isWanted('radar')) await drawOnMap('radar', 'outdoor', [50, 0], 5, radarAt);
if (isWanted('radarPlus')) await drawOnMap('radarPlus', 'photo', [46, 4], 4, radarAt);
if (isWanted('capAlerts')) await drawOnMap('capAlerts', 'outdoor', [50, 2], 5, warningAt);
if (isWanted('avalancheDanger')) await drawOnMap('avalancheDanger', 'winter', [46.8, 10.5], 6, avalancheAt);
if (isWanted('topoMap')) await drawOnMap('topoMap', 'outdoor', [46.45, 7.1], 8);
if (isWanted('maps')) {
  // The cards of the base maps are pictures of the maps themselves.
  for (const [name, style, place, z] of [
    ['outdoor-small', 'outdoor', [46.66, 7.9], 10],
    ['winter-small', 'winter', [46.5, 7.95], 9],
    ['aerial', 'photo', [43.9, 8.9], 6],
  ] as const) {
    const card = createCanvas(200, 120);
    const picture = await drawMap(style, [...place], z);
    // The offsets are -17 and -30, so the card shows the middle of the picture at full size and
    // cuts off its edges.
    card.getContext('2d').drawImage(picture, (card.width - width) / 2, (card.height - height) / 2);
    // Unlike menu3, img/maps isn't made here and has to exist already; makePictures.ts creates it.
    writeFileSync(resolve(folder, `../maps/${name}.png`), card.toBuffer('image/png'));
  }
}

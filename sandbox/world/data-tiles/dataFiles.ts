/*
 * Maps the file names of data tiles to recipes that turn one point of the world into channel
 * values. A caller finds a recipe with `getDataFile`, picks its levels with `findLevels`, then
 * calls `read` for point after point, which fills the caller's `Channels`. The recipes work in
 * scratch records at module level, such as `wind` and `moisture`, instead of making new ones for
 * each point. So `read` has to stay synchronous, and a step that uses `moisture` must follow a
 * `readWater` call for the same point.
 */
import type { Air } from '../atmosphere/air';
import {
  cloudBase,
  cloudTop,
  readIcing,
  readLevelRange,
  readTurbulence,
  thermalHeight,
  visibility,
} from '../atmosphere/aviation';
import { lengthOf } from '../curves';
import type { ChannelRange } from './dataTile';
import type { Ground } from '../ground';
import { fireDanger, readFuelMoisture, readSnowCover, readSoilMoisture } from '../land';
import { getLevel, type Level } from '../levels';
import { createMoisture, readMoisture, relativeHumidity } from '../atmosphere/moisture';
import type { Moment } from '../moment';
import type { PatternName } from '../atmosphere/patterns';
import { createPollution, readOzoneLayer, readPollution, type Pollution } from '../atmosphere/pollution';
import { precipitationCode } from '../atmosphere/precipitation';
import { readCurrent, readWaves, wavePower, type WaveKind, type Waves } from '../sea';
import { solarPower, uvIndex } from '../sun';
import {
  readSeaTemperature,
  readSeasonTemperature,
  readSurfaceTemperature,
  readTemperature,
} from '../atmosphere/temperatures';
import { heightOf, humidityAt, wetBulbTemperature } from '../atmosphere/uppers';
import { readGust, readSurfaceWind, readWind, type Vector } from '../atmosphere/winds';

/** The values of a point, channel by channel, and whether it has any. */
export interface Channels {
  red: number;
  green: number;
  blue: number;
  /**
   * Only the recipes for cloud base and cloud top write this, and they do so on both outcomes. The
   * others leave it as they find it, so a true left from an earlier point stays unless the caller
   * resets it.
   */
  empty: boolean;
}

/** The place a value is asked for. `levels` holds one level or, for ranges, all of them. */
export interface Point {
  air: Air;
  ground: Ground;
  moment: Moment;
  /**
   * Recipes with `upper: 'levels'` look at the first entry alone and assume that it exists.
   */
  levels: Level[];
}

export interface DataFile {
  red: ChannelRange;
  green?: ChannelRange;
  blue?: ChannelRange;
  /** The patterns of the air that `read` uses; those of clouds and rain if not given. */
  patterns?: readonly (PatternName | 'eddies')[];
  /** The data lie at sea or on land only. */
  only?: 'sea' | 'land';
  /** Available on levels above the ground, or for ranges of levels, and not at the surface alone. */
  upper?: 'levels' | 'ranges';
  /**
   * Writes just the channels that the recipe declares; a green or blue without a range keeps its
   * former value. Values may lie outside the declared range, as nothing here clamps them.
   */
  read: (point: Point, out: Channels) => void;
}

const windPatterns = ['bands', 'veils', 'streaks'] as const;
/**
 * Doubles as the buffer for sea currents in `currentFile`, so its content means nothing once a
 * `read` has returned.
 */
const wind: Vector = { east: 0, north: 0 };
const moisture = createMoisture();
const pollution = createPollution();
const waves: Waves = { height: 0, period: 0, east: 0, north: 0 };
const snow = { depth: 0, density: 0 };
const soil = { share: 0, anomaly: 0, drought: 0 };

/** Ranges of values that are stored as the power of two that gives them, after adding `offset`. */
const logRange = (offset: number, most: number): ChannelRange => [
  Math.log2(offset),
  Math.log2(most + offset),
];
/** For codes: bytes stand for tenths. */
export const codeRange: ChannelRange = [0, 25.5];

/**
 * Returns the shared record itself and not a copy. The next call overwrites what an earlier caller
 * still holds, while recipes that ignore the result can go on reading `moisture` directly.
 */
const readWater = ({ air, ground, moment }: Point) => {
  readMoisture(air, ground, moment, moisture);
  return moisture;
};

/** Rain of three hours, in mm, pressed together above 10 mm. */
const pressRain = (rainPerHour: number) => {
  // 5 mm an hour make 15 mm in three hours, which are stored as 10 + 5 / 10 = 10.5. The green
  // range of 0 to 15 thus reaches up to 60 mm, and light rain keeps its fine steps.
  const rain = rainPerHour * 3;
  return rain < 10 ? rain : 10 + (rain - 10) / 10;
};

const cloudFile = (cover: 'clouds' | 'lowClouds' | 'middleClouds' | 'highClouds'): DataFile => ({
  red: [0, 100],
  green: [0, 15],
  read(point, out) {
    readWater(point);
    out.red = 100 * moisture[cover];
    out.green = pressRain(moisture.rain);
  },
});

const rainFile: DataFile = {
  red: logRange(0.001, 120),
  green: codeRange,
  read(point, out) {
    readWater(point);
    // The added 0.001 must match the offset in `logRange` above. It keeps the logarithm finite
    // without rain: log2(0.001) is about -9.97, exactly the low end of the range.
    out.red = Math.log2(moisture.rain * 3 + 0.001);
    out.green = precipitationCode(moisture, point.air);
  },
};

const waveFile = (kind: WaveKind): DataFile => ({
  red: [-25, 25],
  green: [-25, 25],
  blue: [0, 18],
  only: 'sea',
  patterns: windPatterns,
  read({ air, ground, moment }, out) {
    readWaves(air, ground, moment, kind, waves);
    // The period travels inside the two components, so the range of -25 to 25 applies to the
    // products and not to the bare vector. Height has blue to itself.
    out.red = waves.east * waves.period;
    out.green = waves.north * waves.period;
    out.blue = waves.height;
  },
});

const currentFile = (tides: boolean): DataFile => ({
  red: [-3, 3],
  green: [-3, 3],
  only: 'sea',
  patterns: ['eddies'],
  read({ air, ground, moment }, out) {
    readCurrent(air, ground, moment, tides, wind);
    out.red = wind.east;
    out.green = wind.north;
  },
});

/** A substance in the air; with `offset` it is stored as a power of two. */
const pollutionFile = (substance: keyof Pollution, most: number, offset?: number): DataFile => ({
  red: offset ? logRange(offset, most) : [0, most],
  patterns: ['bands', 'streaks'],
  // One call works out all substances and the recipe picks one. An offset of 0 counts like a
  // missing one and stores the plain value, which avoids the logarithm of zero.
  read({ air, ground, moment }, out) {
    readPollution(air, ground, moment, pollution);
    out.red = offset ? Math.log2(pollution[substance] + offset) : pollution[substance];
  },
});

/**
 * The chosen value decides the range as well: the share cannot be negative, while the other two
 * lie on both sides of zero. `deep` is handed on to the soil model, and gives the 0_100 files
 * instead of the 0_40 ones.
 */
const soilFile = (value: 'share' | 'anomaly' | 'drought', deep: boolean): DataFile => ({
  red: value === 'share' ? [0, 102] : value === 'anomaly' ? [-102, 102] : [-1.5, 5.5],
  only: 'land',
  patterns: ['eddies', 'bands'],
  read({ air, ground, moment }, out) {
    readSoilMoisture(air, ground, moment, deep, soil);
    out.red = soil[value];
  },
});

/**
 * Leaves `moisture` filled for this point, which the fire danger recipe relies on for its
 * temperature.
 */
const readFuel = (point: Point, hours: 10 | 100 | 1000) => {
  readWater(point);
  const humidity = relativeHumidity(moisture.temperature, moisture.dewPoint);
  return readFuelMoisture(point.air, point.ground, humidity, moisture.rain, hours);
};

const fuelFile = (hours: 10 | 100 | 1000): DataFile => ({
  red: [0, 40],
  only: 'land',
  patterns: ['bands', 'veils', 'streaks', 'cells', 'specks', 'eddies'],
  read(point, out) {
    out.red = readFuel(point, hours);
  },
});

/** How unusual a value is, from -1 to 1. */
const unusual = (difference: number, usual: number) => Math.tanh(difference / usual);

/** The fields of the data tiles by file name. */
export const dataFiles: Record<string, DataFile> = {
  wind: {
    red: [-102, 102],
    green: [-102, 102],
    patterns: windPatterns,
    upper: 'levels',
    read({ air, ground, moment, levels }, out) {
      readWind(air, ground, moment, levels[0]!, wind);
      out.red = wind.east;
      out.green = wind.north;
    },
  },
  temp: {
    red: [190, 325],
    patterns: ['streaks'],
    upper: 'levels',
    read({ air, ground, moment, levels }, out) {
      out.red = readTemperature(air, ground, moment, levels[0]!);
    },
  },
  dewpoint: {
    red: [180, 310],
    upper: 'levels',
    read(point, out) {
      // The arguments are evaluated first, so `readWater` has filled the record before
      // `humidityAt` starts. The dew point is taken at once from a result that the next call
      // overwrites.
      out.red = humidityAt(
        point.air,
        point.ground,
        point.moment,
        point.levels[0]!,
        readWater(point),
      ).dewPoint;
    },
  },
  rh: {
    red: [0, 102],
    upper: 'levels',
    read(point, out) {
      out.red =
        100 * humidityAt(point.air, point.ground, point.moment, point.levels[0]!, readWater(point)).humidity;
    },
  },
  wbt: {
    red: [190, 310],
    upper: 'levels',
    read(point, out) {
      const { temperature, humidity } = humidityAt(
        point.air,
        point.ground,
        point.moment,
        point.levels[0]!,
        readWater(point),
      );
      out.red = wetBulbTemperature(temperature, humidity);
    },
  },
  gh: {
    red: [0, 32_000],
    patterns: [],
    upper: 'levels',
    // An empty `patterns` list asks for none at all, whereas leaving it out would ask for those of
    // clouds and rain.
    read({ air, levels }, out) {
      out.red = heightOf(air, levels[0]!);
    },
  },
  pressure: {
    red: [90_000, 108_000],
    patterns: [],
    read({ air }, out) {
      // The factor turns hPa into Pa, so 1012 becomes 101,200, within the range of 90,000 to
      // 108,000.
      out.red = 100 * (air.pressure + air.cyclone.pressure);
    },
  },
  gust: {
    red: [0, 102],
    read(point, out) {
      out.red = readGust(point.air, point.ground, readWater(point));
    },
  },
  cloudsrain: cloudFile('clouds'),
  lclouds: cloudFile('lowClouds'),
  mclouds: cloudFile('middleClouds'),
  hclouds: cloudFile('highClouds'),
  rainlogptype2: rainFile,
  rainlogptype: rainFile,
  lightdens: {
    red: logRange(0.001, 20),
    read(point, out) {
      out.red = Math.log2(readWater(point).lightning + 0.001);
    },
  },
  cape: {
    red: [0, 5100],
    read(point, out) {
      out.red = readWater(point).cape;
    },
  },
  deg0: {
    red: [0, 7650],
    read(point, out) {
      out.red = readWater(point).freezingLevel;
    },
  },
  cbase: {
    red: [0, 8160],
    read(point, out) {
      const base = cloudBase(readWater(point), point.ground);
      // Without clouds the number is only a filler at the top of the range, as if the base were
      // very high; `empty` carries the real answer. Cloud tops use 0 for the same purpose.
      out.red = base ?? 8160;
      out.empty = base === undefined;
    },
  },
  cloudtop: {
    red: [0, 20_400],
    read(point, out) {
      const top = cloudTop(point.air, readWater(point), point.ground);
      out.red = top ?? 0;
      out.empty = top === undefined;
    },
  },
  ccl: {
    red: [0, 8160],
    green: codeRange,
    read(point, out) {
      readWater(point);
      const height = thermalHeight(point.air, point.ground, moisture);
      // Thermals are measured from the ground but stored as height above the sea. The elevation
      // fades in over the first 400 m, so that a place without thermals gives 0 and not its own
      // elevation: 200 m above ground at 1000 m become 200 + 1000 * 0.5 = 700.
      out.red = height + point.ground.elevation * Math.min(height / 400, 1);
      // Cumulus on top of the thermals, then clouds that cover them, then rain.
      out.green =
        moisture.rain > 0.1
          ? 7
          : moisture.clouds > 0.85
            ? 6
            : height > 700 && moisture.lowClouds > 0.2
              ? moisture.lowClouds > 0.5
                ? 2
                : 1
              : 0;
    },
  },
  visibility: {
    red: [0, 40_800],
    read(point, out) {
      readWater(point);
      out.red = visibility(moisture, relativeHumidity(moisture.temperature, moisture.dewPoint));
    },
  },
  fogtype: {
    red: [0, 2.55],
    read(point, out) {
      const { fog, temperature } = readWater(point);
      // Up to 0.4 the share of fog itself is stored; beyond that a code takes over, 2 if it is
      // colder than 272.6 K and 1 otherwise. Over the full range one byte stands for 0.01, so code
      // 2 becomes byte 200.
      out.red = fog > 0.4 ? (temperature < 272.6 ? 2 : 1) : fog;
    },
  },
  solarpower: {
    red: [0, 1275],
    read(point, out) {
      out.red = solarPower(point.air, point.ground, readWater(point));
    },
  },
  uvindex: {
    red: [0, 25.5],
    read(point, out) {
      out.red = uvIndex(point.air, point.ground, readWater(point));
    },
  },
  snowcoverlog: {
    red: logRange(0.001, 520),
    green: [0, 510],
    patterns: ['eddies'],
    read({ air, ground, moment }, out) {
      readSnowCover(air, ground, moment, snow);
      out.red = Math.log2(snow.depth + 0.001);
      out.green = snow.density;
    },
  },
  sst: {
    red: [268, 309],
    only: 'sea',
    patterns: ['eddies'],
    read({ air, ground, moment }, out) {
      out.red = readSeaTemperature(air, ground, moment);
    },
  },
  waves: waveFile('waves'),
  wwaves: waveFile('wwaves'),
  swell1: waveFile('swell1'),
  swell2: waveFile('swell2'),
  swell3: waveFile('swell3'),
  waves_power: {
    red: [0, 408],
    only: 'sea',
    patterns: windPatterns,
    read({ air, ground, moment }, out) {
      readWaves(air, ground, moment, 'waves', waves);
      out.red = wavePower(waves);
    },
  },
  seacurrents: currentFile(false),
  seacurrents_tide: currentFile(true),
  pm2p5: pollutionFile('pm2p5', 1000, 0.001),
  no2: pollutionFile('no2', 200, 0.001),
  go3: pollutionFile('ozone', 400, 0.001),
  aod550: pollutionFile('aerosol', 5, 0.001),
  tcso2: pollutionFile('sulphurColumn', 150, 0.001),
  chem_cosc: pollutionFile('carbonMonoxide', 2200, 1),
  chem_dustsm: pollutionFile('dust', 1500, 0.1),
  aqi_us: pollutionFile('index', 510),
  gtco3: {
    red: [100, 610],
    patterns: ['veils'],
    read({ air, moment }, out) {
      out.red = readOzoneLayer(air, moment);
    },
  },
  wsi: {
    red: [-1, 1],
    patterns: windPatterns,
    read({ air, ground }, out) {
      readSurfaceWind(air, ground, wind);
      // Open sea and high latitudes count as windier by nature. At 40° the usual speed is 4.2 +
      // 4.5 + 2 = 10.7 m/s at sea and 6.2 on land, where a dead calm gives tanh(-1 / 0.85), about
      // -0.83.
      const usual = 4.2 + 4.5 * (1 - ground.land) + 0.05 * Math.abs(air.lat);
      out.red = unusual(lengthOf(wind.east, wind.north) - usual, 0.85 * usual);
    },
  },
  ti: {
    red: [-1, 1],
    patterns: ['streaks'],
    read({ air, ground, moment }, out) {
      const usual = readSeasonTemperature(air, ground, moment);
      // On land 2 K times `day` are taken off, so that the ordinary daily swing does not pass for
      // unusual weather. A rest of 8 K gives tanh(1), about 0.76.
      out.red = unusual(readSurfaceTemperature(air, ground, moment) - usual - ground.land * 2 * air.day, 8);
    },
  },
  tpi: {
    red: [-1, 1],
    read(point, out) {
      readWater(point);
      // Clouds lower the rain needed for a neutral 0: it takes 0.35 mm an hour under a clear sky
      // but 0.05 under a full cover. Dry and clear gives tanh(-0.35 / 0.9), about -0.37.
      out.red = unusual(moisture.rain - 0.25 + 0.3 * moisture.clouds - 0.1, 0.9);
    },
  },
  awd_0_40: soilFile('anomaly', false),
  awd_0_100: soilFile('anomaly', true),
  awp_0_40: soilFile('drought', false),
  awp_0_100: soilFile('drought', true),
  awr_0_40: soilFile('share', false),
  awr_0_100: soilFile('share', true),
  fwi_genz: {
    red: [0, 6.375],
    only: 'land',
    patterns: ['bands', 'veils', 'streaks', 'cells', 'specks', 'eddies'],
    read(point, out) {
      // Has to come before the call of `fireDanger`, since it also fills the `moisture` whose
      // temperature is used there.
      const fuel = readFuel(point, 10);
      readSurfaceWind(point.air, point.ground, wind);
      out.red = fireDanger(fuel, lengthOf(wind.east, wind.north), moisture.temperature);
    },
  },
  dfm10h: fuelFile(10),
  dfm100h: fuelFile(100),
  dfm1000h: fuelFile(1000),
  turbulence_max: {
    red: [0, 102],
    patterns: ['veils', 'cells', 'specks'],
    upper: 'ranges',
    read({ air, ground, levels }, out) {
      out.red = readTurbulence(air, ground, levels);
    },
  },
  icing_max: {
    red: [0, 102],
    upper: 'ranges',
    read(point, out) {
      out.red = readIcing(point.air, point.ground, point.moment, readWater(point), point.levels);
    },
  },
};

/**
 * Names come from requests, and a plain lookup would also find inherited members such as
 * `toString`. Only own entries count.
 */
export const getDataFile = (name: string): DataFile | undefined =>
  Object.hasOwn(dataFiles, name) ? dataFiles[name] : undefined;

/** The levels that a file's name asks for, or nothing if the file lacks them. */
export function findLevels(file: Pick<DataFile, 'upper'>, name: string): Level[] | undefined {
  if (file.upper === 'ranges') return readLevelRange(name);
  const level = getLevel(name);
  // `cape` at 500h gives nothing although that level exists, because the file has no `upper`;
  // `wind` at 500h gives that one level. An unknown name fails for both.
  return level && (file.upper === 'levels' || name === 'surface') ? [level] : undefined;
}

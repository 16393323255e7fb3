/*
 * Maps the name of a data file to the ranges of its channels and to a reader that works out one
 * point from its air, ground, moment and level. Readers return nothing: they write into the
 * caller's `out` and touch only the channels they have. Winds and moisture pass through two
 * objects shared by all calls, so a reader has to use them up before it returns.
 */
import type { Air } from './air';
import type { ChannelRange } from './dataTile';
import type { Ground } from './ground';
import type { Level } from './levels';
import { createMoisture, readMoisture, relativeHumidity } from './moisture';
import type { Moment } from './moment';
import { readTemperature } from './temperatures';
import { readWind, type Vector } from './winds';

/** The values of a point, channel by channel. */
export interface Channels {
  red: number;
  green: number;
  blue: number;
  empty: boolean;
}

export interface DataFile {
  ranges: [red: ChannelRange, green?: ChannelRange, blue?: ChannelRange];
  read: (air: Air, ground: Ground, moment: Moment, level: Level, out: Channels) => void;
}

const unit: ChannelRange = [0, 1];
const wind: Vector = { east: 0, north: 0 };
const moisture = createMoisture();

export const dataFiles: Record<string, DataFile> = {
  wind: {
    ranges: [[-60, 60], [-60, 60], unit],
    read(air, ground, moment, level, out) {
      readWind(air, ground, moment, level, wind);
      out.red = wind.east;
      out.green = wind.north;
    },
  },
  temp: {
    ranges: [[190, 325]],
    read(air, ground, moment, level, out) {
      out.red = readTemperature(air, ground, moment, level);
    },
  },
  rh: {
    ranges: [[0, 100]],
    read(air, ground, moment, _level, out) {
      readMoisture(air, ground, moment, moisture);
      out.red = 100 * relativeHumidity(moisture.temperature, moisture.dewPoint);
    },
  },
  cloudsrain: {
    ranges: [
      [0, 100],
      [0, 14],
    ],
    read(air, ground, moment, _level, out) {
      readMoisture(air, ground, moment, moisture);
      out.red = 100 * moisture.clouds;
      const rain = moisture.rain * 3;
      // Above 10 the scale is ten times coarser, so that heavy rain still fits a range that ends
      // at 14: a `moisture.rain` of 10 gives 30, stored as 10 + 20 / 10 = 12.
      out.green = rain < 10 ? rain : 10 + (rain - 10) / 10;
    },
  },
  rainlogptype2: {
    ranges: [
      [-10, 7],
      [0, 12],
    ],
    read(air, ground, moment, _level, out) {
      readMoisture(air, ground, moment, moisture);
      // The 0.001 keeps dry points finite: no rain gives about -9.97, just inside the range, where
      // log2(0) would be -Infinity.
      out.red = Math.log2(moisture.rain * 3 + 0.001);
      // Snow is tested first, so a point with both snow and lightning gets 5.
      out.green = moisture.snow > 0.5 ? 5 : moisture.lightning > 0.05 ? 10 : 1;
    },
  },
  cape: {
    ranges: [[0, 5000]],
    read(air, ground, moment, _level, out) {
      readMoisture(air, ground, moment, moisture);
      out.red = moisture.cape;
    },
  },
  pressure: {
    ranges: [[90_000, 108_000]],
    read(air, _ground, _moment, _level, out) {
      // A sum of 1013 becomes 101,300, on the scale of the range above.
      out.red = 100 * (air.pressure + air.cyclone.pressure);
    },
  },
  hclouds: {
    ranges: [
      [0, 100],
      [0, 14],
    ],
    read(air, ground, moment, _level, out) {
      readMoisture(air, ground, moment, moisture);
      out.red = 100 * moisture.highClouds;
    },
  },
  lclouds: {
    ranges: [
      [0, 100],
      [0, 14],
    ],
    read(air, ground, moment, _level, out) {
      readMoisture(air, ground, moment, moisture);
      out.red = 100 * moisture.lowClouds;
    },
  },
  mclouds: {
    ranges: [
      [0, 100],
      [0, 14],
    ],
    read(air, ground, moment, _level, out) {
      readMoisture(air, ground, moment, moisture);
      out.red = 100 * moisture.middleClouds;
    },
  },
};

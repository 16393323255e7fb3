import type { Air } from './air';
import { lengthOf, smoothStep, softBump } from '../curves';
import type { Ground } from '../ground';
import type { Moment } from '../moment';
import { kelvin, lapse, readFreeTemperature, readSurfaceTemperature } from './temperatures';

/** Water in the air over a place, in all its forms. */
export const createMoisture = () => ({
  /** K, 2 m above the ground. */
  temperature: 0,
  dewPoint: 0,
  /** Shares of the sky, 0 to 1. */
  lowClouds: 0,
  middleClouds: 0,
  highClouds: 0,
  clouds: 0,
  /** All that falls, as mm of water an hour, and the part of it from showers. */
  rain: 0,
  showers: 0,
  /** 0 to 1: the part that falls as snow. */
  snow: 0,
  /** Energy for thunderstorms, J/kg. */
  cape: 0,
  /** Height in m above the sea where the air is at 0 °C; 0 when it freezes at the ground. */
  freezingLevel: 0,
  /** Lightning strikes per km² and day. */
  lightning: 0,
  /** 0 to 1: how thick fog is. */
  fog: 0,
});

/** The power 1.5, without the cost of a general one. */
const power15 = (value: number) => value * Math.sqrt(value);

export type Moisture = ReturnType<typeof createMoisture>;

/** Share of the water that air at a temperature can hold, from both in K. */
export function relativeHumidity(temperature: number, dewPoint: number): number {
  const t = temperature - kelvin;
  const d = dewPoint - kelvin;
  return Math.min(Math.exp((17.62 * d) / (243.12 + d) - (17.62 * t) / (243.12 + t)), 1);
}

/** Dew point in K of air with a relative humidity from 0 to 1. */
export function dewPointOf(temperature: number, humidity: number): number {
  const t = temperature - kelvin;
  const power = Math.log(Math.max(humidity, 0.02)) + (17.62 * t) / (243.12 + t);
  return kelvin + (243.12 * power) / (17.62 - power);
}

export function readMoisture(air: Air, ground: Ground, moment: Moment, out: Moisture) {
  const { sky, days } = moment;
  const { land, dry, elevation } = ground;
  const { warmth, spin, cyclone, day, bands, streaks, cells, veils, specks } = air;
  const low = spin > 0 ? spin : 0;
  const high = spin < 0 ? -spin : 0;
  const temperature = readSurfaceTemperature(air, ground, moment);
  const celsius = temperature - kelvin;

  // K per 100 km; some 3 and more make a front.
  const sharpness = 100 * Math.sqrt(air.warmthEast * air.warmthEast + air.warmthNorth * air.warmthNorth);
  const front = smoothStep((sharpness - 0.9) / 4.2);

  // The belt where the trade winds meet follows the sun, more so over land.
  const lambda = air.lon * 0.017453;
  const meeting =
    1.5 -
    (6 + 6 * ground.continent) * sky.winter +
    2.2 * Math.sin(3 * lambda - days * 0.12) +
    1.8 * Math.sin(5 * lambda + days * 0.21);
  const tropical = softBump((air.lat - meeting) / 14);
  const subtropics = softBump((Math.abs(air.lat) - 25) / 17);

  // The ground lifts the wind on slopes that face it.
  const turn = air.lat > 0 ? 600 : -600;
  const upslope =
    (0.3 * air.jetEast - turn * air.pressureNorth) * ground.slopeEast +
    (0.3 * air.jetNorth + turn * air.pressureEast) * ground.slopeNorth;
  const raised = Math.max(Math.min(upslope / 520, 0.42), -0.3) + 0.08 * ground.ridge;

  const lift =
    -0.18 +
    0.1 * softBump((Math.abs(air.lat) - 54) / 18) +
    front * (0.42 + 0.4 * smoothStep((spin + 0.25) / 0.9)) +
    0.4 * low -
    0.62 * high +
    Math.max(Math.min(warmth * 0.018, 0.16), -0.14) +
    0.36 * bands +
    0.15 * streaks +
    raised * 0.6 -
    0.22 * dry -
    0.2 * subtropics * (1 - front);

  // Arms that wind into the wall around the eye, which itself stays clear.
  const arms = 0.36 * Math.cos(2 * cyclone.spiral) + 0.2 * Math.cos(3 * cyclone.spiral + 1) + 0.3 * streaks;
  const spiral = cyclone.near > 0 ? cyclone.near * (0.46 + arms) + 0.7 * Math.max(cyclone.near - 0.62, 0) : 0;

  const humid =
    0.74 -
    0.1 * land * (1 - tropical) -
    0.36 * dry * (0.4 + 0.6 * land) +
    0.1 * tropical -
    0.08 * subtropics +
    0.09 * bands +
    0.1 * low -
    0.1 * high +
    0.14 * front +
    (celsius < 0 ? 0.06 : 0) -
    0.15 * land * (1 - tropical) * smoothStep((celsius - 14) / 14);
  const meanTemperature = temperature - land * 2.6 * day * Math.min(air.cosLat * 1.25, 1);
  const dewPoint = Math.min(
    dewPointOf(meanTemperature, Math.min(Math.max(humid, 0.08), 0.985)),
    temperature - 0.15,
  );
  const dewCelsius = dewPoint - kelvin;

  // Warm, wet air by day feeds showers; highs keep a lid on them.
  const heat =
    0.45 +
    land * (0.42 * day + 0.1) +
    0.16 * bands +
    0.2 * front -
    0.75 * high +
    0.2 * tropical +
    (land < 0.5 ? 0.1 : 0);
  const cape = 4200 * smoothStep((dewCelsius - 8) / 19) * power15(Math.max(heat, 0));
  const clusters = 0.75 * bands + 0.45 * streaks + 0.16 * Math.sin(lambda * 7 - days * 1.1);
  const showery =
    smoothStep((cape - 250) / 1500) *
    (0.28 + 0.72 * tropical + 0.35 * front + 0.42 * land * Math.max(day, 0));
  const wetness = showery * 0.9 + clusters * 0.9 + cells * 0.42 + 0.2 * specks - 0.66;
  const showers =
    wetness > 0 && showery > 0.05 ? 3.8 * power15(wetness) * (1 - 0.8 * dry) * Math.min(showery * 2, 1) : 0;

  const water = Math.min(Math.max(Math.exp(0.05 * (celsius + elevation * 0.004 - 8)), 0.22), 1.9);
  const soaked = lift + 0.11 * specks - 0.2;
  const steady = soaked > 0 ? 2.2 * power15(soaked) * water : 0;
  const wall = spiral > 0.2 ? 27 * power15(spiral - 0.2) : 0;
  const rain = steady + showers + wall;

  const freeTemperature = readFreeTemperature(air, ground, moment);
  const freezingLevel = Math.max((freeTemperature - kelvin) / lapse, 0);

  const overcast = smoothStep((lift + 0.25 * tropical + spiral + 0.12) / 0.5);
  // Cold seas keep a deck of low cloud under the highs, cold air over warm water breaks into cells.
  const deck = (1 - land) * smoothStep((-0.8 - ground.seaAnomaly) / 3) * subtropics;
  const cellular = (1 - land * 0.5) * smoothStep((-warmth - 1) / 6);
  const lowClouds =
    0.75 * overcast +
    0.75 * deck * smoothStep(0.75 + 0.8 * streaks) +
    0.7 * cellular * smoothStep(0.45 + 0.9 * cells + 0.5 * specks) +
    0.34 * (1 - dry) * smoothStep(0.08 + 0.9 * cells + 0.5 * streaks + 0.15 * day * land) +
    0.35 * smoothStep((humid - 0.78) / 0.15) * smoothStep(0.4 + streaks);
  const middleClouds =
    smoothStep((lift + 0.1 * streaks + 0.1) / 0.42) +
    0.45 * tropical * smoothStep(0.3 + bands + 0.5 * cells) +
    spiral;
  const jet = Math.sqrt(air.jetEast * air.jetEast + air.jetNorth * air.jetNorth);
  const highClouds =
    smoothStep((lift + 0.2 + 0.34 * veils + 0.02 * warmth - 0.12 * dry) / 0.55) * 0.95 +
    0.4 * smoothStep((jet - 34) / 30) * smoothStep(0.25 + veils) +
    tropical * smoothStep(0.25 + 0.8 * bands + 0.6 * veils) +
    1.4 * spiral +
    Math.min(showers, 1) * 0.6;

  out.temperature = temperature;
  out.dewPoint = dewPoint;
  out.lowClouds = Math.min(lowClouds + Math.min(rain, 1) * 0.5, 1);
  out.middleClouds = Math.min(middleClouds + Math.min(rain, 1) * 0.4, 1);
  out.highClouds = Math.min(highClouds, 1);
  out.clouds = 1 - (1 - out.lowClouds) * (1 - 0.9 * out.middleClouds) * (1 - 0.62 * out.highClouds);
  out.rain = rain > 0.02 ? rain : 0;
  out.showers = Math.min(showers + wall * 0.5, out.rain);
  out.snow = smoothStep((2.1 - (celsius * 0.7 + dewCelsius * 0.3)) / 2);
  out.cape = cape;
  out.freezingLevel = freezingLevel;
  out.lightning =
    showers > 0.35 && cape > 500 ? Math.min((showers - 0.35) * (cape / 2200) ** 1.6 * 0.55, 18) : 0;
  // Damp, calm air under clear skies fills with fog until the sun is up.
  const calm = smoothStep((0.022 - lengthOf(air.pressureEast, air.pressureNorth)) / 0.016);
  const foggy =
    humid + 0.1 * streaks + 0.14 * calm * high - 0.1 * land * day + 0.05 * deck - 0.1 * Math.min(rain, 1);
  out.fog = smoothStep((foggy - 0.9) / 0.09) * (0.4 + 0.6 * calm);
}

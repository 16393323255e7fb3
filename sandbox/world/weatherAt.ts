import { createAir, readAir } from './atmosphere/air';
import { cloudBase, cloudTop, readIcing, readTurbulence, visibility } from './atmosphere/aviation';
import { lengthOf } from './curves';
import { readGround } from './ground';
import { readSnowCover } from './land';
import { getLevel, type LevelIdent } from './levels';
import { getHasteMs, getModel } from './models';
import { createMoisture, readMoisture, relativeHumidity } from './atmosphere/moisture';
import { getMoment } from './moment';
import { precipitationCode } from './atmosphere/precipitation';
import { readWaves, type Waves } from './sea';
import { solarPower, uvIndex } from './sun';
import { readSeaTemperature } from './atmosphere/temperatures';
import { cloudsAt, heightOf, humidityAt, wetBulbTemperature } from './atmosphere/uppers';
import { readGust, readWind } from './atmosphere/winds';

export interface PlaceAndTime {
  lat: number;
  /** From -180 to 180. */
  lon: number;
  /** ms since the epoch. */
  ts: number;
  level?: LevelIdent;
  /** The run that sees the weather, such as `forecast/gfs`; without it the weather is what it really is. */
  model?: { directory: string; refTs: number };
}

/** Degrees from which a wind blows. */
export const directionFrom = (east: number, north: number): number =>
  ((Math.atan2(east, north) * 180) / Math.PI + 180) % 360;

const air = createAir();
const moisture = createMoisture();
const wind = { east: 0, north: 0 };
const snow = { depth: 0, density: 0 };

/** Fills `air` and tells of what the weather at the place depends on. */
function goTo({ lat, lon, ts, model }: PlaceAndTime) {
  const known = model && getModel(model.directory);
  const moment = getMoment(ts, known ? getHasteMs(known, model.refTs, ts) : 0);
  readAir(moment, lat, lon, air);
  return { moment, ground: readGround(lat, lon) };
}

/** The sea of the sample world: its waves together. */
export function wavesAt(place: PlaceAndTime): Waves {
  const { moment, ground } = goTo(place);
  const waves = { height: 0, period: 0, east: 0, north: 0 };
  readWaves(air, ground, moment, 'waves', waves);
  return waves;
}

/** What endangers a flight at a level, each from 0 to 100. */
export function hazardsAt(place: PlaceAndTime): { icing: number; turbulence: number } {
  const levels = [getLevel(place.level ?? 'surface')!];
  const { moment, ground } = goTo(place);
  readMoisture(air, ground, moment, moisture);
  return {
    icing: readIcing(air, ground, moment, moisture, levels),
    turbulence: readTurbulence(air, ground, levels),
  };
}

/**
 * The weather of the sample world at a place, time and level, in the units of the app's data. Tiles, forecasts and
 * stations show just this; a data tile rounds it to 256 steps.
 */
export function weatherAt(place: PlaceAndTime) {
  const { level: ident = 'surface' } = place;
  const level = getLevel(ident)!;
  const { moment, ground } = goTo(place);
  readMoisture(air, ground, moment, moisture);
  readWind(air, ground, moment, level, wind);
  readSnowCover(air, ground, moment, snow);
  const { temperature, dewPoint, humidity } = humidityAt(air, ground, moment, level, moisture);
  return {
    /** K */
    temperature,
    dewPoint,
    wetBulbTemperature: wetBulbTemperature(temperature, humidity),
    /** 0 to 1 */
    humidity,
    /** m/s towards east and north. */
    windEast: wind.east,
    windNorth: wind.north,
    windSpeed: lengthOf(wind.east, wind.north),
    /** Degrees from which the wind blows. */
    windDirection: directionFrom(wind.east, wind.north),
    gust: readGust(air, ground, moisture),
    /** Pa at sea level. */
    pressure: 100 * (air.pressure + air.cyclone.pressure),
    /** Height of the level above the sea, m. */
    height:
      ident === 'surface'
        ? ground.elevation
        : ident === '100m'
          ? ground.elevation + 100
          : heightOf(air, level),
    /** Shares of the sky, 0 to 1; `cloudsAtLevel` at the level itself. */
    clouds: moisture.clouds,
    lowClouds: moisture.lowClouds,
    middleClouds: moisture.middleClouds,
    highClouds: moisture.highClouds,
    cloudsAtLevel: cloudsAt(moisture, level),
    /** m above the ground and above the sea; nothing under a clear sky. */
    cloudBase: cloudBase(moisture, ground),
    cloudTop: cloudTop(air, moisture, ground),
    fog: moisture.fog,
    /** m */
    visibility: visibility(moisture, relativeHumidity(moisture.temperature, moisture.dewPoint)),
    /** mm of water an hour: all of it, the part from showers and the part that falls as snow. */
    rain: moisture.rain,
    showers: moisture.showers,
    snowfall: moisture.rain * moisture.snow,
    precipitationCode: precipitationCode(moisture, air),
    /** Strikes per km² and day. */
    lightning: moisture.lightning,
    cape: moisture.cape,
    freezingLevel: moisture.freezingLevel,
    /** cm */
    snowDepth: snow.depth,
    /** W/m² */
    solarPower: solarPower(air, ground, moisture),
    uvIndex: uvIndex(air, ground, moisture),
    /** Sine of the sun's height above the horizon. */
    sun: air.sun,
    elevation: ground.elevation,
    /** 1 on land, 0 at sea. */
    land: ground.land,
    seaTemperature: readSeaTemperature(air, ground, moment),
  };
}

export type Weather = ReturnType<typeof weatherAt>;

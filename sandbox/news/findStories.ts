import { listGreatCities } from '../maps/cities';
import { measureDistanceKm } from '../maps/projection';
import { hourMs } from '../world/atmosphere/systems';
import { weatherAt, type Weather } from '../world/weatherAt';

/** What makes a place the subject of a topic: the higher, the better. */
const scores = {
  low: (weather: Weather) => -weather.pressure,
  storm: (weather: Weather) => weather.gust,
  rain: (weather: Weather) => weather.rain,
  heat: (weather: Weather) => weather.temperature,
};

export type Topic = keyof typeof scores;

export interface Reading {
  ts: number;
  /** °C, km/h, hPa and mm/h. */
  temperature: number;
  gust: number;
  pressure: number;
  rain: number;
}

export interface Story {
  town: string;
  countryCode: string;
  lat: number;
  lon: number;
  /** The day in steps of six hours, and the one of them at which the topic is at its height. */
  readings: Reading[];
  peak: Reading;
}

const storiesPerTopic = 7;
const leastApartKm = 900;

const toReading = (ts: number, { temperature, gust, pressure, rain }: Weather): Reading => ({
  ts,
  temperature: Math.round(temperature - 273.15),
  gust: Math.round(gust * 3.6),
  pressure: Math.round(pressure / 100),
  rain: Math.round(rain * 10) / 10,
});

/** The great cities with the deepest lows, the strongest gusts, the most rain and the most heat on a day. */
export function findStories(dayTs: number): Record<Topic, Story[]> {
  const times = [0, 6, 12, 18].map((hour) => dayTs + hour * hourMs);
  const cities = listGreatCities(1_000_000);
  // Time by time, since the world keeps only its last moments.
  const weathers = times.map((ts) => cities.map(({ lat, lon }) => weatherAt({ lat, lon, ts })));

  function pick(topic: Topic): Story[] {
    const ranked = cities
      .map((city, index) => {
        const day = weathers.map((all) => all[index]!);
        const dayScores = day.map(scores[topic]);
        return { city, day, dayScores, best: Math.max(...dayScores) };
      })
      .sort((a, b) => b.best - a.best);
    const stories: Story[] = [];
    for (const { city, day, dayScores, best } of ranked) {
      const { name: town, countryCode, lat, lon } = city;
      if (stories.some((other) => measureDistanceKm(lat, lon, other.lat, other.lon) < leastApartKm)) continue;
      const readings = day.map((weather, i) => toReading(times[i]!, weather));
      stories.push({ town, countryCode, lat, lon, readings, peak: readings[dayScores.indexOf(best)]! });
      if (stories.length === storiesPerTopic) break;
    }
    return stories;
  }

  return { low: pick('low'), storm: pick('storm'), rain: pick('rain'), heat: pick('heat') };
}

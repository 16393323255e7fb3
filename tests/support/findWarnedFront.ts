import { listGreatCities, type City } from '../../sandbox/maps/cities';
import { getRadarSites } from '../../sandbox/sky/radarSites';
import { weatherAt } from '../../sandbox/world/weatherAt';

type Place = Pick<City, 'lat' | 'lon'>;

/** Places some 30 km from a town to each side. */
const listAround = ({ lat, lon }: Place): Place[] =>
  [-1, 1].flatMap((side) => [
    { lat: lat + 0.27 * side, lon },
    { lat, lon: lon + 0.35 * side },
  ]);

/** What the sandbox's data node answers, if anything. */
export async function askDataNode<Answer>(appUrl: string, path: string): Promise<Answer | undefined> {
  const response = await fetch(`${appUrl}/sandbox/data-node/${path}`);
  return response.status === 200 ? ((await response.json()) as Answer) : undefined;
}

/**
 * The town under a sound radar where it rains most steadily, of those that have a warning all around for another hour at
 * least, a webcam nearby, and their name to themselves.
 */
export async function findWarnedFront(appUrl: string, now = Date.now()): Promise<City> {
  const ask = <Answer>(path: string) => askDataNode<Answer>(appUrl, path);
  const readSteadyRain = (place: Place) => {
    const { rain, showers } = weatherAt({ ...place, ts: now });
    return rain - showers;
  };
  const isWarned = async ({ lat, lon }: Place) =>
    (await ask<{ end: number }[]>(`capalerts/${lat}/${lon}`))?.some(({ end }) => end > now + 3_600_000);
  const hasWebcam = async ({ lat, lon }: Place) =>
    (await ask<{ total: number }>(`webcams/v2.0/list?nearby=${lat},${lon}&radius=100`))?.total;
  async function hasOwnName({ name, lat }: City) {
    const hits = await ask<{ data: (Place & { title: string })[] }>(
      `search/v4.1/0/0/${encodeURIComponent(name)}?types=city`,
    );
    const namesakes = hits?.data.filter(({ title }) => title === name) ?? [];
    return namesakes.length === 1 && Math.abs(namesakes[0]!.lat - lat) < 0.01;
  }

  const troubled = getRadarSites().filter(({ trouble }) => trouble);
  const isSound = ({ lat, lon }: Place) =>
    troubled.every((site) => Math.hypot(site.lat - lat, site.lon - lon) > 5);
  const wettest = listGreatCities(45_000)
    .filter((town) => Math.abs(town.lon) < 170 && isSound(town))
    .map((town) => ({ town, rain: readSteadyRain(town) }))
    .sort((a, b) => b.rain - a.rain);
  for (const { town } of wettest) {
    const isAllWarned =
      (await isWarned(town)) && (await Promise.all(listAround(town).map(isWarned))).every(Boolean);
    if (isAllWarned && (await hasWebcam(town)) && (await hasOwnName(town))) return town;
  }
  throw new Error('The sample world has no warned town with a radar and a webcam');
}

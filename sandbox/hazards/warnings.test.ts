/*
 * Checks that the three views of the warnings agree: the list of areas, the warnings found at a
 * point and the shapes cut into map tiles. The first test starts from the marks of listed areas
 * and looks each up in the other two; the second walks a small region and compares the grades
 * given under one name.
 */
import { expect, test } from 'vitest';
import { projectPlace } from '../maps/projection';
import { hourMs } from '../world/atmosphere/systems';
import { weatherAt } from '../world/weatherAt';
import { isInRings } from './outlines';
import { gustLimits, severities } from './warningKinds';
import { cutWarningTile, findWarnings, listWarnedAreas } from './warnings';

const dayMs = 24 * hourMs;

// The clocks lie just before, just after and well away from a UTC midnight, where the set of
// warned days changes.
test.each(['2026-01-20T23:30Z', '2026-05-03T01:00Z', '2026-08-15T12:00Z'])(
  'at %s there are warnings of every sort, on which tiles, points and the weather agree',
  async (clock) => {
    const now = Date.parse(clock);
    const areas = await listWarnedAreas(now);
    expect(new Set(areas.map(({ severity }) => severity))).toEqual(new Set(severities));
    // Every one of the four warned days must still contribute, even half an hour before the first
    // ends.
    expect(new Set(areas.map(({ start }) => Math.floor(start / dayMs))).size).toBe(4);
    // More than one ring means a hole, as where a graver area is cut out.
    expect(areas.some(({ polygons }) => polygons.some((rings) => rings.length > 1))).toBe(true);

    const languages = new Set<string>();
    let overlaps = 0;
    for (const { id, type, severity, start, end, marks } of areas.filter(({ marks }) => marks.length)) {
      const [lon, lat] = marks[0] as [number, number];
      const { data } = (await findWarnings(lat, lon, now))!;
      expect(data.map((warning) => warning.id)).toContain(id);
      if (data.length > 1) overlaps++;
      for (const code of data[0]!.languages) languages.add(code);

      // Marks stand on nodes of a grid 256 columns wide, which fall on tile borders at zoom 8.
      // Rounded coordinates can end just short of the border, so 1e-3 is added before flooring.
      const [x, y] = projectPlace(lat, lon).map((share) => share * 2 ** 8) as [number, number];
      const { features } = await cutWarningTile(
        { z: 8, x: Math.floor(x + 1e-3), y: Math.floor(y + 1e-3) },
        now,
      );
      // Tile units run to 4096. The same nudge applies, so 139.9997 belongs to tile 140 and gives
      // about -1.2.
      const toUnits = (value: number) => (value - Math.floor(value + 1e-3)) * 4096;
      // Tiles carry no id, so several areas may match; one that holds the mark is enough.
      const own = features.filter(
        ({ tags }) => tags!.start === start && tags!.type === type && tags!.severity === severity,
      );
      expect(own.some((shape) => shape.type === 3 && isInRings(shape.geometry, toUnits(x), toUnits(y)))).toBe(
        true,
      );
      expect(own.some((shape) => shape.type === 1)).toBe(true);

      if (type !== 'W') continue;
      const gusts = [];
      // Taking off the added second puts samples at 0, 3, 6 and 9 hours, which includes the middle
      // of each six-hour step, where warnings are judged.
      for (let ts = start - 1000; ts < end; ts += 3 * hourMs) gusts.push(weatherAt({ lat, lon, ts }).gust);
      // For severity S the limit is 25, so a gust above 20 will do.
      expect(Math.max(...gusts)).toBeGreaterThan(0.8 * gustLimits[severities.indexOf(severity)]!);
    }
    expect(overlaps).toBeGreaterThan(10);
    expect(languages.size).toBeGreaterThan(1);
    expect(await findWarnings(30, -45, now)).toBeUndefined();
  },
);

test('a warning bears one grade in all places that it names alike', async () => {
  const now = Date.UTC(2027, 0, 2, 18);
  const grades = new Map<string, Set<string>>();
  // From the Tauern to the plain of the Drava; the map is too small for two towns of one name.
  for (let lat = 46.6; lat < 47.5; lat += 0.1) {
    for (let lon = 13.2; lon < 14.2; lon += 0.1) {
      for (const { areaDesc, type, start, severity } of (await findWarnings(lat, lon, now))?.data ?? []) {
        const name = [areaDesc, type, start].join();
        grades.set(name, (grades.get(name) ?? new Set()).add(severity));
      }
    }
  }
  // Without at least two grades in the region the next check would prove little.
  expect(new Set([...grades.values()].flatMap((own) => [...own])).size).toBeGreaterThan(1);
  expect([...grades].filter(([, own]) => own.size > 1)).toEqual([]);
});

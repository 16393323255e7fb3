/*
 * Turns a region's judged danger of today and tomorrow into an avalanche bulletin. `writeBulletin`
 * works out the day's limits in the region's own time zone and lets `describeDay` fill in ratings,
 * problems, texts and tendency. That in turn rates each half of the day with `rateDanger` and
 * details each problem with `describeProblem`. A region without a judged day gets a short bulletin
 * with the level `no_snow` instead.
 */
import { findCitiesAround } from '../maps/cities';
import { hourMs } from '../world/atmosphere/systems';
import { findMidnight, findOffsetMinutes, findTimeZone } from '../world/timeZones';
import type { AvalancheDay, Danger, ProblemType } from './avalancheDanger';
import type { AvalancheRegion } from './avalancheRegions';

/**
 * The index is the danger level: 1 to 5 come from the judged day, and 0 serves regions without
 * enough snow.
 */
const levelNames = ['no_snow', 'low', 'moderate', 'considerable', 'high', 'very_high'];
const compass = ['N', 'NE', 'E', 'SE', 'S', 'SW', 'W', 'NW'];

const advice: Record<ProblemType, string> = {
  new_snow: 'The new snow has not yet bonded to what lies under it.',
  wind_slab: 'Fresh drifts lie behind ridges and in gullies, and one person can release them.',
  persistent_weak_layers: 'Weak layers deep in the old snow can break on shady slopes.',
  wet_snow: 'As the day warms, wet avalanches run on sunny slopes: be back early.',
  gliding_snow: 'The whole snowpack can slide on steep grass; keep away from cracks.',
  cornices: 'Large cornices overhang the ridges.',
  no_distinct_avalanche_problem: 'The snowpack is mostly stable.',
};

/**
 * Takes the first town that the lookup gives around the summit, and falls back to the region's id
 * where there is none.
 */
function nameRegion({ id, range, summit }: AvalancheRegion): string {
  const town = findCitiesAround(summit.lat, summit.lon, 150)[0]?.city;
  return `${town?.name ?? id}, ${range}`;
}

/**
 * Equal levels give one rating for all heights, unequal ones a pair that meets at the threshold.
 * Low 2 and high 3 with a threshold of 2200 give `moderate` up to 2200 and `considerable` from
 * there.
 */
function rateDanger({ low, high }: Danger, threshold: string, validTimePeriod: string) {
  if (low === high) return [{ mainValue: levelNames[high], validTimePeriod }];
  return [
    { mainValue: levelNames[low], validTimePeriod, elevation: { upperBound: threshold } },
    { mainValue: levelNames[high], validTimePeriod, elevation: { lowerBound: threshold } },
  ];
}

function describeProblem(problemType: ProblemType, day: AvalancheDay, threshold: string) {
  // Gives a direction and its two neighbours. Turning by 7 is one step back in a circle of 8, so 0
  // gives NW, N and NE without a negative index.
  const around = (middle: number) => [7, 0, 1].map((turn) => compass[(middle + turn) % 8]);
  // Snow drifts to the side away from the wind, four eighths of a circle from where it blows. Wind
  // from 270° gives 6 + 4 = 10, which `around` wraps to NE, E and SE.
  const lee = Math.round(day.windDirection / 45) + 4;
  const [above, below] = [{ lowerBound: threshold }, { upperBound: threshold }];
  const details = {
    new_snow: { aspects: compass },
    wind_slab: { aspects: around(lee), elevation: above },
    persistent_weak_layers: { aspects: around(0), elevation: above },
    wet_snow: { aspects: around(4), elevation: below, validTimePeriod: 'later' },
    gliding_snow: { aspects: around(4), elevation: below },
    cornices: { aspects: around(lee), elevation: { lowerBound: 'treeline' } },
    no_distinct_avalanche_problem: {},
  };
  // One size below the morning's upper level, but at least 1: level 4 gives size 3. The
  // afternoon's danger doesn't count here.
  return { problemType, avalancheSize: Math.max(day.morning.high - 1, 1), ...details[problemType] };
}

function describeDay(day: AvalancheDay, tomorrow: AvalancheDay | undefined, threshold: string) {
  const { morning, afternoon, problems } = day;
  // Compares the two mornings and shifts the sign to an index from 0 to 2: from 3 to 4 gives 2,
  // `increasing`. No judged day tomorrow counts as 0, below any level, so the danger is then
  // `decreasing`.
  const change = Math.sign((tomorrow?.morning.high ?? 0) - morning.high) + 1;
  return {
    dangerRatings: afternoon
      ? [...rateDanger(morning, threshold, 'earlier'), ...rateDanger(afternoon, threshold, 'later')]
      : rateDanger(morning, threshold, 'all_day'),
    avalancheProblems: problems.map((type) => describeProblem(type, day, threshold)),
    avalancheActivity: {
      highlights: `${advice[problems[0]!]} <b>This bulletin is made up.</b>`,
      comment: `<h3>Activity</h3>${problems.map((type) => `<p>${advice[type]}</p>`).join('')}`,
    },
    snowpackStructure: {
      comment:
        `<p>Near the summits lie about ${day.snowDepth} cm of snow.</p><h4>The last two days</h4>` +
        `<ul><li>New snow: ${day.newSnow} cm</li><li>Mean wind: ${day.wind} m/s</li></ul>`,
    },
    tendency: [
      {
        tendencyType: ['decreasing', 'steady', 'increasing'][change],
        highlights: ['The snow settles tomorrow.', 'Little changes tomorrow.', 'The danger grows tomorrow.'][
          change
        ],
      },
    ],
  };
}

/** The bulletin of a day in the CAAML form, with its issuer and time zone. */
export function writeBulletin(
  region: AvalancheRegion,
  [today, tomorrow]: (AvalancheDay | undefined)[],
  now: number,
  website: string,
) {
  const zone = findTimeZone(region.summit.lat, region.summit.lon);
  const midnight = findMidnight(zone, now);
  const at = (hour: number) => new Date(midnight + hour * hourMs).toISOString();
  // 36 hours after midnight lies around the next day's noon, so the midnight found from there is
  // right even when a clock change makes the day 23 or 25 hours long. Adding 24 hours would miss
  // it then.
  const end = new Date(findMidnight(zone, midnight + 36 * hourMs)).toISOString();
  const withoutSnow = {
    dangerRatings: [{ mainValue: levelNames[0] }],
    avalancheActivity: { highlights: 'Too little snow lies for a rating. <b>This bulletin is made up.</b>' },
  };
  return {
    bulletin: {
      regions: [{ regionID: region.id, name: nameRegion(region) }],
      publicationTime: at(-7),
      validTime: { startTime: at(0), endTime: end },
      nextUpdate: end,
      ...(today ? describeDay(today, tomorrow, String(region.threshold)) : withoutSnow),
    },
    contacts: [{ name: `Sample avalanche service, ${region.range}`, websites: { en: website } }],
    tzInfo: { TZname: zone, TZoffset: findOffsetMinutes(zone, now) / 60 },
  };
}

import { http, servers, type TextKey } from '@kovraCore';
import * as v from 'valibot';
import { lenient, listOf, webAddress } from '../../state/answer-shapes/index';

const text = lenient(v.string());
const bound = lenient(v.pipe(v.union([v.string(), v.number()]), v.transform(String)));
const instant = lenient(v.pipe(v.string(), v.transform(Date.parse), v.finite()));
const scope = {
  validTimePeriod: text,
  elevation: lenient(v.object({ lowerBound: bound, upperBound: bound })),
};

const problemShape = v.object({
  ...scope,
  problemType: text,
  aspects: lenient(listOf(v.string())),
  avalancheSize: bound,
});

/** What the app reads of a bulletin in the CAAML form, version 6. Highlights and comments are markup. */
const bulletinShape = v.object({
  regions: lenient(listOf(v.object({ regionID: v.string(), name: text }))),
  // All or nothing: the rating that is left out could be the gravest.
  dangerRatings: v.optional(v.array(v.object({ ...scope, mainValue: v.string() }))),
  avalancheProblems: lenient(listOf(problemShape)),
  avalancheActivity: lenient(v.object({ highlights: text, comment: text })),
  snowpackStructure: lenient(v.object({ comment: text })),
  tendency: lenient(listOf(v.object({ tendencyType: text, highlights: text }))),
  publicationTime: instant,
  nextUpdate: instant,
  validTime: lenient(v.object({ startTime: instant, endTime: instant })),
});

const responseShape = v.object({
  bulletin: bulletinShape,
  contacts: lenient(
    listOf(v.object({ name: v.string(), websites: lenient(v.record(v.string(), lenient(webAddress))) })),
  ),
  /** Hours ahead of UTC, and the zone that tells whether they change while the bulletin is valid. */
  tzInfo: lenient(v.object({ TZoffset: v.number(), TZname: lenient(v.string()) })),
});

export type AvalancheProblem = v.InferOutput<typeof problemShape>;
export type AvalancheBulletinResponse = v.InferOutput<typeof responseShape>;

/** The latest bulletin of a region, or null if it has none. Rejects where that could not be found out. */
export async function getAvalancheBulletin(regionId: string): Promise<AvalancheBulletinResponse | null> {
  const path = `/avalanches/bulletin/latest/${encodeURIComponent(regionId)}.json`;
  const { data } = await http.get(path, { shape: v.union([v.literal(''), responseShape]) });
  return data || null;
}

/** The types of problem that have a name and a picture. */
export const avalancheProblemKeys: ReadonlyMap<string, TextKey> = new Map([
  ['new_snow', 'AVAL_PROBLEM_NEW_SNOW'],
  ['wind_slab', 'AVAL_PROBLEM_WIND_SLAB'],
  ['persistent_weak_layers', 'AVAL_PROBLEM_WEAK_LAYERS'],
  ['wet_snow', 'AVAL_PROBLEM_WET_SNOW'],
  ['gliding_snow', 'AVAL_PROBLEM_GLIDING_SNOW'],
  ['cornices', 'AVAL_PROBLEM_CORNICES'],
  ['no_distinct_avalanche_problem', 'AVAL_PROBLEM_NONE'],
]);

/** Nothing for a problem of which there is no picture. */
export const avalancheProblemIconUrl = (problemType = ''): string | undefined =>
  avalancheProblemKeys.has(problemType)
    ? `${servers.webSite}/img/avalanche-icons/${problemType}.jpg`
    : undefined;

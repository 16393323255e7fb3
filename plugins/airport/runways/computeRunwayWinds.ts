import { windInKnots, type MetarWind } from '../../shared/places/metar-parser/index';
import type { RunwayRecord } from '../airportRecord';

export interface RunwayWindRow {
  /** The designator of a runway's end. */
  id: string;
  /** kt; negative from behind. */
  headwind: number;
  /** kt; positive from the right. */
  crosswind: number;
  windCalm?: boolean;
  windVariable?: boolean;
}

const round = (value: number) => Math.round(value) || 0;

/** The ends of the runways, the one with the most headwind first; none for a wind that is not known. */
export function computeRunwayWinds(runways: RunwayRecord[], wind: MetarWind | undefined): RunwayWindRow[] {
  const isKnown = wind && (wind.calm || wind.speed !== undefined);
  const knots = isKnown && windInKnots(wind);
  if (!knots) return [];
  const { dir, speedKt } = knots;

  const describeEnd = (id: string | undefined, trueHeading: number | undefined): RunwayWindRow | [] => {
    const heading = trueHeading ?? 10 * Number(/^\d\d/.exec(id ?? '')?.[0]);
    if (!id || Number.isNaN(heading)) return [];
    if (dir === 0 && speedKt === 0) return { id, headwind: 0, crosswind: 0, windCalm: true };
    if (dir === -1) return { id, headwind: speedKt, crosswind: 0, windVariable: true };
    const angle = ((dir - heading) * Math.PI) / 180;
    return { id, headwind: round(speedKt * Math.cos(angle)), crosswind: round(speedKt * Math.sin(angle)) };
  };

  return runways
    .flatMap((runway) => [
      describeEnd(runway.he_ident, runway.he_heading_degT),
      describeEnd(runway.le_ident, runway.le_heading_degT),
    ])
    .flat()
    .sort((first, second) => second.headwind - first.headwind);
}

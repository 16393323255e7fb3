/** One position of a tropical cyclone. */
export interface StormTrackPoint {
  lat: number;
  lon: number;
  /** Pa. */
  pressure: number | null;
  /** How far in km the centre may lie from a forecast point; null for an observed one. */
  radius: number | null;
  /** m/s. */
  speed: number | null;
  /** 0 for the position from the list of storms, which tells no time. */
  ts: number;
  /** 0 depression, 1 storm, 2 to 6 the categories 1 to 5; null where nobody knows. */
  type: number | null;
}

/** A tropical cyclone as the bus carries it. Every track runs from its newest point to its oldest. */
export interface StormRecord {
  availableModels: { id: string; title: string }[];
  /** By model; one whose forecast lies wholly in the past has no entry. */
  forecast: Record<string, StormTrackPoint[]>;
  history: StormTrackPoint[];
  id: string;
  lastObservation: StormTrackPoint | null;
  title: string;
}

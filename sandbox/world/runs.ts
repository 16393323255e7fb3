/**
 * Holds the timetable of the models' runs and works out from it which run is the newest at a given
 * moment. `modelRuns` is plain data keyed by directory; createMinifest takes the interval, delay
 * and steps of one model and depends on nothing else but `now`, so equal input gives equal
 * metadata.
 */
const hourMs = 3_600_000;

/** Forecast steps of a run: every `step` hours from `first` to `last`, counted from the run's reference time. */
export type RunSteps = [step: number, first: number, last: number][];

export interface ModelRuns {
  /** Time between two runs. */
  intervalHours: number;
  /** How long after its reference time a run is published. */
  delayHours: number;
  /**
   * Ranges go in rising order, since the end of the last one is taken as the reach of the run.
   * Each starts one of its own steps after the range before: [1, 0, 90], [3, 93, 144], [6, 150,
   * 240] has 91 + 18 + 16 = 125 steps and no hour twice.
   */
  steps: RunSteps;
}

const runs = (intervalHours: number, delayHours: number, ...steps: RunSteps): ModelRuns => ({
  intervalHours,
  delayHours,
  steps,
});

/** The runs of every model by its data directory. */
export const modelRuns: Record<string, ModelRuns> = {
  'forecast/ecmwf-hres': runs(6, 7, [1, 0, 90], [3, 93, 144], [6, 150, 240]),
  'forecast/ecmwf-wam': runs(6, 7, [1, 0, 90], [3, 93, 144], [6, 150, 240]),
  'analysis/ecmwf-hres': runs(6, 7, [6, 0, 6]),
  'forecast/ecmwf-efi': runs(12, 9, [24, 0, 168]),
  'forecast/gfs': runs(6, 5, [1, 0, 120], [3, 123, 384]),
  'forecast/gfs-wave': runs(6, 5, [1, 0, 120], [3, 123, 384]),
  'forecast/icon-global': runs(6, 4, [1, 0, 78], [3, 81, 180]),
  'forecast/icon-eu': runs(3, 3, [1, 0, 78], [3, 81, 120]),
  'forecast/icon-d2': runs(3, 2, [1, 0, 48]),
  'forecast/icon-ewam': runs(12, 4, [1, 0, 78], [3, 81, 120]),
  'forecast/bom-access': runs(6, 6, [1, 0, 90], [3, 93, 240]),
  'forecast/bom-access-c-ad': runs(6, 4, [1, 0, 42]),
  'forecast/bom-access-c-bn': runs(6, 4, [1, 0, 42]),
  'forecast/bom-access-c-dn': runs(6, 4, [1, 0, 42]),
  'forecast/bom-access-c-nq': runs(6, 4, [1, 0, 42]),
  'forecast/bom-access-c-ph': runs(6, 4, [1, 0, 42]),
  'forecast/bom-access-c-sy': runs(6, 4, [1, 0, 42]),
  'forecast/bom-access-c-vt': runs(6, 4, [1, 0, 42]),
  'forecast/can-hrdps': runs(6, 4, [1, 0, 48]),
  'forecast/can-rdwps': runs(6, 4, [1, 0, 48]),
  'forecast/cams-global': runs(12, 9, [3, 0, 120]),
  'forecast/cams-eu': runs(24, 9, [1, 0, 96]),
  'forecast/cmems': runs(24, 12, [3, 0, 240]),
  'forecast/cze-aladin': runs(6, 4, [1, 0, 72]),
  'forecast/arome': runs(3, 3, [1, 0, 42]),
  'forecast/arome-france': runs(3, 3, [1, 0, 42]),
  'forecast/arome-antilles': runs(6, 4, [1, 0, 48]),
  'forecast/arome-reunion': runs(6, 4, [1, 0, 48]),
  'forecast/mbeurope': runs(12, 5, [1, 0, 72]),
  'forecast/intersucho': runs(24, 8, [24, 0, 216]),
  'forecast/intersucho-firerisk-hourly': runs(6, 8, [3, 0, 216]),
  'forecast/hrrr-alaska': runs(3, 2, [1, 0, 48]),
  'forecast/hrrr-conus': runs(1, 2, [1, 0, 48]),
  'forecast/rrfs-ak': runs(1, 2, [1, 0, 60]),
  'forecast/rrfs-conus': runs(1, 2, [1, 0, 60]),
  'forecast/rrfs-hi': runs(1, 2, [1, 0, 60]),
  'forecast/rrfs-pr': runs(1, 2, [1, 0, 60]),
  'forecast/ukv': runs(3, 4, [1, 0, 54], [3, 57, 120]),
  'analysis/nasa-firms': runs(1, 1, [1, 0, 1]),
  'forecast/jma-msm': runs(3, 3, [1, 0, 78]),
  'forecast/jma-cwm': runs(6, 4, [3, 0, 132]),
};

export interface Minifest {
  /**
   * An ISO string, which the route forecast parses back into milliseconds.
   */
  ref: string;
  update: string;
  /**
   * The very array of the model's entry, not a copy: changing it would change the timetable.
   */
  dst: RunSteps;
  v: string;
  info: string;
}

/** The metadata file of a model's newest run at this moment. */
export function createMinifest({ intervalHours, delayHours, steps }: ModelRuns, now: number): Minifest {
  const intervalMs = intervalHours * hourMs;
  // The delay comes off before rounding down, so a run that has begun but is not yet published is
  // skipped. With an interval of 6 and a delay of 7 hours, 14:30 UTC becomes 7:30 and gives the
  // run of 6:00, published at 13:00; at 12:59 it is still that of 0:00. Intervals count from the
  // epoch, which puts 6-hourly runs at 0, 6, 12 and 18 UTC.
  const ref = Math.floor((now - delayHours * hourMs) / intervalMs) * intervalMs;
  return {
    ref: new Date(ref).toISOString(),
    update: new Date(ref + delayHours * hourMs).toISOString(),
    dst: steps,
    v: '2.0',
    info: 'Made-up weather',
  };
}

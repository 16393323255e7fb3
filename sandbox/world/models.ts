import { productBounds, type Polygon } from '../../core/catalogue/productBounds';
import { hashNumber } from './noise';
import { hourMs } from './atmosphere/systems';

/** Forecast steps of a run: every `step` hours from `first` to `last`, counted from the run's reference time. */
export type RunSteps = [step: number, first: number, last: number][];

/** What a model tells about: the weather, the sea's waves, the air's quality or something else. */
export type ModelKind = 'weather' | 'waves' | 'air' | 'other';

export interface Model {
  /** Path of its data, such as `forecast/ecmwf-hres`. */
  directory: string;
  kind: ModelKind;
  /** Time between two runs. */
  intervalHours: number;
  /** How long after its reference time a run is published. */
  delayHours: number;
  steps: RunSteps;
  /** Where the model has data; the whole Earth without it. */
  area?: Polygon[];
  /** Hours by which its weather runs ahead of the real one in a forecast for ten days; behind if negative. */
  haste: number;
}

type ModelRow = [
  directory: string,
  intervalHours: number,
  delayHours: number,
  steps: RunSteps,
  area?: Polygon[],
  kind?: ModelKind,
];

const longRun: RunSteps = [
  [1, 0, 90],
  [3, 93, 144],
  [6, 150, 240],
];
const middleRun: RunSteps = [
  [1, 0, 78],
  [3, 81, 120],
];

/** By product. */
// prettier-ignore
const rows: Record<string, ModelRow> = {
  ecmwf: ['forecast/ecmwf-hres', 6, 7, longRun],
  // Answers for points only, on its own for two weeks.
  mblue: ['forecast/mblue-ai', 6, 4, [[1, 0, 96], [3, 99, 360]]],
  ecmwfWaves: ['forecast/ecmwf-wam', 6, 7, longRun, undefined, 'waves'],
  ecmwfAnalysis: ['analysis/ecmwf-hres', 6, 7, [[6, 0, 6]], undefined, 'other'],
  efi: ['forecast/ecmwf-efi', 12, 9, [[24, 0, 168]], undefined, 'other'],
  gfs: ['forecast/gfs', 6, 5, [[1, 0, 120], [3, 123, 384]]],
  gfsWaves: ['forecast/gfs-wave', 6, 5, [[1, 0, 120], [3, 123, 384]], undefined, 'waves'],
  icon: ['forecast/icon-global', 6, 4, [[1, 0, 78], [3, 81, 180]]],
  iconEu: ['forecast/icon-eu', 3, 3, middleRun, productBounds.iconEu],
  iconD2: ['forecast/icon-d2', 3, 2, [[1, 0, 48]], productBounds.iconD2],
  iconEuWaves: ['forecast/icon-ewam', 12, 4, middleRun, productBounds.iconEuWaves, 'waves'],
  bomAccess: ['forecast/bom-access', 6, 6, [[1, 0, 90], [3, 93, 240]], productBounds.bomAccess],
  bomAccessAd: ['forecast/bom-access-c-ad', 6, 4, [[1, 0, 42]], productBounds.bomAccessAd],
  bomAccessBn: ['forecast/bom-access-c-bn', 6, 4, [[1, 0, 42]], productBounds.bomAccessBn],
  bomAccessDn: ['forecast/bom-access-c-dn', 6, 4, [[1, 0, 42]], productBounds.bomAccessDn],
  bomAccessNq: ['forecast/bom-access-c-nq', 6, 4, [[1, 0, 42]], productBounds.bomAccessNq],
  bomAccessPh: ['forecast/bom-access-c-ph', 6, 4, [[1, 0, 42]], productBounds.bomAccessPh],
  bomAccessSy: ['forecast/bom-access-c-sy', 6, 4, [[1, 0, 42]], productBounds.bomAccessSy],
  bomAccessVt: ['forecast/bom-access-c-vt', 6, 4, [[1, 0, 42]], productBounds.bomAccessVt],
  canHrdps: ['forecast/can-hrdps', 6, 4, [[1, 0, 48]], productBounds.canada],
  canRdwpsWaves: ['forecast/can-rdwps', 6, 4, [[1, 0, 48]], productBounds.canada, 'waves'],
  cams: ['forecast/cams-global', 12, 9, [[3, 0, 120]], undefined, 'air'],
  camsEu: ['forecast/cams-eu', 24, 9, [[1, 0, 96]], productBounds.camsEu, 'air'],
  cmems: ['forecast/cmems', 24, 12, [[3, 0, 240]], undefined, 'other'],
  czeAladin: ['forecast/cze-aladin', 6, 4, [[1, 0, 72]], productBounds.czeAladin],
  arome: ['forecast/arome', 3, 3, [[1, 0, 42]], productBounds.france],
  aromeFrance: ['forecast/arome-france', 3, 3, [[1, 0, 42]], productBounds.france],
  aromeAntilles: ['forecast/arome-antilles', 6, 4, [[1, 0, 48]], productBounds.aromeAntilles],
  aromeReunion: ['forecast/arome-reunion', 6, 4, [[1, 0, 48]], productBounds.aromeReunion],
  nems: ['forecast/mbeurope', 12, 5, [[1, 0, 72]], productBounds.nems],
  drought: ['forecast/intersucho', 24, 8, [[24, 0, 216]], undefined, 'other'],
  fireDanger: ['forecast/intersucho-firerisk-hourly', 6, 8, [[3, 0, 216]], undefined, 'other'],
  hrrrAlaska: ['forecast/hrrr-alaska', 3, 2, [[1, 0, 48]], productBounds.alaska],
  hrrrConus: ['forecast/hrrr-conus', 1, 2, [[1, 0, 48]], productBounds.continentalUs],
  'rrfs-ak': ['forecast/rrfs-ak', 1, 2, [[1, 0, 60]], productBounds.alaska],
  'rrfs-conus': ['forecast/rrfs-conus', 1, 2, [[1, 0, 60]], productBounds.continentalUs],
  'rrfs-hi': ['forecast/rrfs-hi', 1, 2, [[1, 0, 60]], productBounds.rrfsHi],
  'rrfs-pr': ['forecast/rrfs-pr', 1, 2, [[1, 0, 60]], productBounds.rrfsPr],
  ukv: ['forecast/ukv', 3, 4, [[1, 0, 54], [3, 57, 120]], productBounds.ukv],
  activeFires: ['analysis/nasa-firms', 1, 1, [[1, 0, 1]], undefined, 'other'],
  jmaMsm: ['forecast/jma-msm', 3, 3, [[1, 0, 78]], productBounds.jmaMsm],
  jmaCwmWaves: ['forecast/jma-cwm', 6, 4, [[3, 0, 132]], productBounds.jmaCwmWaves, 'waves'],
};

/** The models that see the sample world just as it is. */
const exact = /ecmwf|cams|cmems|intersucho|firms/;

const modelsByProduct = new Map(
  Object.entries(rows).map(
    ([product, [directory, intervalHours, delayHours, steps, area, kind]]): [string, Model] => {
      const name = [...directory].reduce((sum, letter) => sum * 31 + letter.charCodeAt(0), 7);
      const haste = exact.test(directory) ? 0 : (hashNumber(name) - 0.5) * 30;
      return [product, { directory, kind: kind ?? 'weather', intervalHours, delayHours, steps, area, haste }];
    },
  ),
);
const modelsByDirectory = new Map([...modelsByProduct.values()].map((model) => [model.directory, model]));

/** A model by its data directory, such as `forecast/ecmwf-hres`. */
export const getModel = (directory: string): Model | undefined => modelsByDirectory.get(directory);

/** A model by the product that shows it; `default` stands for the one that joins them all. */
export const getProductModel = (product: string): Model | undefined =>
  modelsByProduct.get(product === 'default' ? 'mblue' : product);

export interface Minifest {
  ref: string;
  update: string;
  dst: RunSteps;
  v: string;
  info: string;
}

/** When a run is published, an ISO date-time. */
export const findUpdate = ({ delayHours }: Model, refTs: number): string =>
  new Date(refTs + delayHours * hourMs).toISOString();

/** The metadata file of a model's newest run at this moment. */
export function createMinifest(model: Model, now: number): Minifest {
  const { intervalHours, delayHours, steps } = model;
  const intervalMs = intervalHours * hourMs;
  const ref = Math.floor((now - delayHours * hourMs) / intervalMs) * intervalMs;
  return {
    ref: new Date(ref).toISOString(),
    update: findUpdate(model, ref),
    dst: steps,
    v: '2.0',
    info: 'Made-up weather',
  };
}

/** The instants for which a run has weather. */
export const listSteps = ({ steps }: Model, refTs: number): number[] =>
  steps.flatMap(([step, first, last]) =>
    Array.from(
      { length: Math.floor((last - first) / step) + 1 },
      (_, i) => refTs + (first + i * step) * hourMs,
    ),
  );

/** How far ahead of its time a model's weather runs at an instant of a run, in ms; forecasts err more the longer they are. */
export const getHasteMs = ({ haste }: Model, refTs: number, ts: number): number =>
  Math.round((haste * (0.06 + Math.min(Math.max(ts - refTs, 0) / hourMs / 240, 1.2)) * hourMs) / 600_000) *
  600_000;

export function isInArea({ area }: Model, lat: number, lon: number): boolean {
  return (
    !area ||
    area.some((polygon) => {
      let inside = false;
      for (let i = 0, j = polygon.length - 1; i < polygon.length; j = i++) {
        const [latA, lonA] = polygon[i]!;
        const [latB, lonB] = polygon[j]!;
        if (lonA > lon !== lonB > lon && lat < latA + ((latB - latA) * (lon - lonA)) / (lonB - lonA))
          inside = !inside;
      }
      return inside;
    })
  );
}

/*
 * Works out the address of the file with the lines for a forecast step, and checks what such a
 * file holds. getIsolinesUrl settles the directory first: if it is not the product's own, the run
 * and the step in the params don't apply there, and both are taken from the calendar of a product
 * that owns the directory. The level goes into the file's name last. readLines then turns a parsed
 * file into lists that are ready to draw, or null.
 */
import {
  errors,
  type FullRenderingParams,
  type IsolineData,
  type IsolinesType,
  type LevelIdent,
  products,
  type ProductIdent,
  renderUtils,
  rootScope,
  store,
  utils,
} from '@kovraCore';

/** Products whose files others read when they have no isolines themselves. */
const servingProducts: ProductIdent[] = [
  'ecmwf',
  'gfs',
  'icon',
  'iconEu',
  'iconD2',
  'hrrrAlaska',
  'hrrrConus',
  'rrfs-ak',
  'rrfs-conus',
  'rrfs-hi',
  'rrfs-pr',
  'bomAccess',
  'ukv',
  'jmaMsm',
];

type Lines = Pick<IsolineData, 'isoline' | 'low' | 'high'>;

/**
 * The two lists belong together: if either is no array, both come back empty, so no value is left
 * without its place.
 */
const readCentres = (centres?: Partial<Lines['low']> | null) => {
  const { value, points } = centres ?? {};
  return Array.isArray(value) && Array.isArray(points) ? { value, points } : { value: [], points: [] };
};

/** What a file has to draw; null if it is none of lines. A broken line costs only itself. */
export function readLines(file: Partial<Lines> | null): Lines | null {
  if (!Array.isArray(file?.isoline)) return null;
  const isoline = file.isoline.filter(
    (line: Partial<Lines['isoline'][number]> | null) =>
      Array.isArray(line?.bbox) && Array.isArray(line.points) && Number.isFinite(line.value),
  );
  return { isoline, low: readCentres(file.low), high: readCentres(file.high) };
}

/** The level at which the lines exist that come nearest to the chosen one. */
export function getIsolinesLevel({ isolinesType, level, product }: FullRenderingParams): LevelIdent {
  if (isolinesType === 'gh') {
    // Only these two give way to a pressure level: 'surface' becomes '975h' for gfs and '950h' for
    // other products, while '850h' stays as it is.
    if (level !== '100m' && level !== 'surface') return level;
    return product === 'gfs' ? '975h' : '950h';
  }
  if (isolinesType === 'temp') return level === '100m' || level === '975h' ? 'surface' : level;
  return 'surface';
}

function getDirectory(type: IsolinesType, { directory, product }: FullRenderingParams): string {
  const chosen = products[product];
  // The product's own lines win, then those of its preferred product; ecmwf is the last resort,
  // whatever the type.
  if (chosen.isolines.includes(type)) return directory;
  const preferred = products[chosen.preferredProduct];
  return (preferred.isolines.includes(type) ? preferred : products.ecmwf).directory;
}

/** The address of the lines for a forecast step. */
export async function getIsolinesUrl(params: FullRenderingParams): Promise<string> {
  const { isolinesType } = params;
  const directory = getDirectory(isolinesType, params);
  let { refTime, path } = params;
  if (directory !== params.directory) {
    const ident = servingProducts.find((name) => products[name].directory === directory) ?? 'ecmwf';
    const calendar = await products[ident].getCalendar();
    if (!calendar) {
      errors.logError('isolinesUtils', `Cannot get refTime or path for ${ident}`);
      throw new Error('Cannot get refTime or path');
    }
    refTime = utils.getPathFromTs(calendar.refTimeTs);
    // The step is looked up anew from the chosen time, because a path of one product's run need
    // not exist in another's.
    path = renderUtils.findPath(calendar, store.get('timestamp'));
  }
  const folder = `${rootScope.server}/im/v3.0/${directory}/${refTime}/${path}/wm_isolines/0/0/0`;
  return `${folder}/${isolinesType}-${getIsolinesLevel(params)}.json`;
}

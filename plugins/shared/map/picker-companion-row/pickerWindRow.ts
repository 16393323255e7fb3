import { metrics, renderUtils, store, utils, type DirectionFormatter, type RenderParams } from '@kovraCore';

type FullRenderingParams = renderUtils.FullRenderingParams;

/** Reads the weather with the given parameters at the picker's place. */
type Sampler = (params: FullRenderingParams) => Promise<readonly number[] | null | undefined>;

/** The same as those of the wind particles, whose tiles the row reads. */
const renderParams: RenderParams = {
  acRange: 0,
  overlay: 'wind',
  level: 'surface',
  levelsRange: 'surface-surface',
  isolinesType: 'pressure',
  isolinesOn: false,
  product: 'ecmwf',
};

/** An empty row, so that the picker keeps its height. */
export const pickerWindRowPlaceholder = '<big class="picker-wind-row">&nbsp;</big>';

/** Markup of the surface wind, for overlays that show no wind of their own but fly particles. */
export async function pickerWindRow(sample: Sampler, formatDirection: DirectionFormatter): Promise<string> {
  const timestamp = store.get('timestamp');
  const params = await renderUtils
    .createFullRenderingParams('wind', renderParams, timestamp)
    .catch(() => null);
  const values = params && (await sample(params));
  if (!Array.isArray(values)) return pickerWindRowPlaceholder;
  const wind = utils.wind2obj(values as number[]);
  const speed = metrics.wind.convertValue(wind.wind, ' <span>', '</span>');
  const direction = utils.hasDirection(wind) ? formatDirection(wind.dir) : '';
  return `<big class="picker-wind-row">${speed}<i>${utils.windDir2html(wind)}${direction}</i></big>`;
}

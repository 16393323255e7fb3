/*
 * Answers point forecasts, archives and current weather for a place. The request readers turn path
 * and query into checked values or throw a RequestError, and the forecast and archive routes then
 * pass these to a worker. An empty result from the worker becomes the shared "Out of model bounds"
 * answer. Current weather skips the worker and is computed here from the time of the request.
 */
import { readPlace, RequestError, type Answer, type Role, type SandboxRequest } from '../../../server/routes';
import { getProductModel } from '../../../world/models';
import { runInWorker } from '../../../world/runInWorker';
import { weatherAt } from '../../../world/weatherAt';

const outside: Answer = { status: 400, body: { message: 'Out of model bounds' } };

/**
 * Gives the fallback for a missing or empty value and otherwise rounds down, so "2.7" becomes 2.
 * The negated range test also catches NaN, which makes "abc" a 400 rather than a number passed on
 * to the worker.
 */
function readNumber({ query }: SandboxRequest, name: string, fallback: number, most: number): number {
  const text = query.get(name);
  if (text === null || text === '') return fallback;
  const value = Number(text);
  if (!(value >= 1 && value <= most))
    throw new RequestError(400, `Expected "${name}" from 1 to ${most}, got "${text}"`);
  return Math.floor(value);
}

/**
 * An empty refTime counts as absent and leaves the choice of run to the worker, while text that is
 * no date is refused.
 */
function readRefTs({ query }: SandboxRequest): number | undefined {
  const text = query.get('refTime');
  if (!text) return undefined;
  const refTs = Date.parse(text);
  if (Number.isNaN(refTs)) throw new RequestError(400, `Expected "refTime" as a date, got "${text}"`);
  return refTs;
}

/**
 * Hands back the text of the path, not the model found: the lookup serves only to refuse unknown
 * products.
 */
function readProduct({ params }: SandboxRequest): string {
  if (!getProductModel(params.product!)) throw new RequestError(404, `No such model: "${params.product}"`);
  return params.product!;
}

export const forecasts: Role = ({ now }) => {
  // A list given by the route wins over the query's "include", as the meteogram route needs. A
  // step of 2 passes the range check but is then treated as 3, since only 1 selects hourly steps.
  const answerForecast = async (request: SandboxRequest, include?: string[]): Promise<Answer> => {
    const { lat, lon } = readPlace(request);
    const forecast = await runInWorker('buildPointForecast', Math.round(lat + lon), {
      product: readProduct(request),
      lat,
      lon,
      now: now(),
      refTs: readRefTs(request),
      days: readNumber(request, 'days', 5, 16),
      stepHours: readNumber(request, 'step', 3, 3) === 1 ? 1 : 3,
      isEven: request.query.get('interpolate') === 'true',
      include: include ?? (request.query.get('include') ?? 'header,celestial,summary').split(','),
    });
    return forecast ? { body: forecast } : outside;
  };

  return {
    'GET /forecast/point/:product/v3.0/:lat/:lon': (request) => answerForecast(request),
    'GET /forecast/airq/:product/v3.0/:lat/:lon': (request) => answerForecast(request),
    'GET /forecast/fragment/:product/v3.0/:lat/:lon': (request) => answerForecast(request),
    'GET /forecast/meteogram/:product/v1.2/:lat/:lon': (request) =>
      answerForecast(request, ['header', 'celestial', 'summary', 'meteogram', 'airgram']),
    'GET /forecast/archive/:product/v3.0/:lat/:lon': async (request) => {
      const { lat, lon } = readPlace(request);
      const hours = readNumber(request, 'archiveHours', 24, 240);
      const product = readProduct(request);
      const archive = await runInWorker(
        'buildForecastArchive',
        Math.round(lat + lon),
        product,
        lat,
        lon,
        now(),
        hours,
      );
      return archive ? { body: archive } : outside;
    },
    'GET /forecast/point/now/:product/v1.0/:lat/:lon': (request) => {
      const { lat, lon } = readPlace(request);
      // Called for its 404 alone: the weather below is the same for each known product.
      readProduct(request);
      const { windDirection, windSpeed, visibility, cloudBase, temperature, dewPoint } = weatherAt({
        lat,
        lon,
        ts: now(),
      });
      return {
        body: {
          windDir: Math.round(windDirection),
          wind: windSpeed,
          visibility: Math.round(visibility),
          cbase: cloudBase === undefined ? null : Math.round(cloudBase),
          temp: temperature,
          dewPoint,
        },
      };
    },
  };
};

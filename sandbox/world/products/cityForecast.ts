import { createAir, readAir } from '../atmosphere/air';
import { readGround } from '../ground';
import { getHasteMs, getModel, listSteps } from '../models';
import { getMoment } from '../moment';
import { hourMs } from '../atmosphere/systems';
import { readSurfaceTemperature } from '../atmosphere/temperatures';

export interface CityForecast {
  /** K for each of the hours, by `<lat>/<lon>` as the label writes them. */
  forecast: Record<string, number[]>;
  reftime: number;
  /** Hours after `reftime`. */
  hours: number[];
}

/** Temperatures of places on the map at the steps of a model's run, up to an hour after its time. */
export function buildCityForecast(
  directory: string,
  places: { id: string; lat: number; lon: number }[],
  reftime: number,
  lastHour: number,
): CityForecast {
  const model = getModel(directory)!;
  const times = listSteps(model, reftime).filter((ts) => ts <= reftime + lastHour * hourMs);
  const air = createAir();
  const forecast = Object.fromEntries(
    places.map(({ id, lat, lon }) => {
      const ground = readGround(lat, lon);
      const temperatures = times.map((ts) => {
        const moment = getMoment(ts, getHasteMs(model, reftime, ts));
        readAir(moment, lat, lon, air);
        return Math.round(readSurfaceTemperature(air, ground, moment) * 10) / 10;
      });
      return [id, temperatures];
    }),
  );
  return { forecast, reftime, hours: times.map((ts) => (ts - reftime) / hourMs) };
}

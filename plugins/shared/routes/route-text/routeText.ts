/** A route in addresses, favourites and requests: `50.0875,14.4213;48.8566,2.3522`. */
export type RouteCoordsString = string;

export interface RoutePoint {
  lat: number;
  lon: number;
  name?: string;
}

const readNumber = (text = '') => (text.trim() ? Number(text) : NaN);

/** Pairs that are no place on Earth are left out; `names` go by the position in the text. */
export function parseRouteString(text: RouteCoordsString, names: readonly string[] = []): RoutePoint[] {
  return text
    .split(';')
    .filter(Boolean)
    .flatMap((pair, index) => {
      const [latText, lonText] = pair.split(',');
      const [lat, lon, name] = [readNumber(latText), readNumber(lonText), names[index]];
      return Math.abs(lat) <= 90 && Math.abs(lon) <= 180 ? [{ lat, lon, ...(name && { name }) }] : [];
    });
}

export function writeRouteString(
  points: readonly { lat: number; lng: number }[],
  decimals: number,
): RouteCoordsString {
  return points.map(({ lat, lng }) => `${lat.toFixed(decimals)},${lng.toFixed(decimals)}`).join(';');
}

/**
 * The same places with as many decimals as the app keeps of a route. Of two in a row that are the same then, it has one, as
 * the tools show one.
 */
export const roundRouteString = (text: RouteCoordsString): RouteCoordsString =>
  writeRouteString(
    parseRouteString(text).map(({ lat, lon }) => ({ lat, lng: lon })),
    4,
  )
    .split(';')
    .filter((place, index, places) => place !== places[index - 1])
    .join(';');

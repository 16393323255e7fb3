/** Degrees. */
export interface Position {
  lat: number;
  lng: number;
}

export interface InverseSolution {
  /** Metres, to the millimetre. */
  distance: number;
  /** Degrees clockwise from north, from -180 to 180. */
  initialBearing: number;
  finalBearing: number;
}

/** WGS 84: the half axes in metres, and the flattening. */
const { a, b, f } = { a: 6378137, b: 6356752.3142, f: 1 / 298.257223563 };

const radians = Math.PI / 180;
const tolerance = 1e-12;
const mostRounds = 100;
const { atan2, cos, hypot, sin, tan } = Math;

const toMillimetres = (metres: number) => Math.round(metres * 1000) / 1000;

/** The latitude on the auxiliary sphere. */
function reduceLatitude(lat: number) {
  const tanU = (1 - f) * tan(lat * radians);
  const cosU = 1 / Math.sqrt(1 + tanU * tanU);
  return { tanU, cosU, sinU: tanU * cosU };
}

function getSeries(cosSqAlpha: number) {
  const uSq = (cosSqAlpha * (a * a - b * b)) / (b * b);
  return {
    A: 1 + (uSq / 16384) * (4096 + uSq * (-768 + uSq * (320 - 175 * uSq))),
    B: (uSq / 1024) * (256 + uSq * (-128 + uSq * (74 - 47 * uSq))),
  };
}

/** By how much an arc on the auxiliary sphere differs from its length on the ellipsoid. */
function getArcGap(B: number, sigma: number, cos2SigmaM: number): number {
  const [sinSigma, cosSq] = [sin(sigma), cos2SigmaM * cos2SigmaM];
  const last = (B / 6) * cos2SigmaM * (4 * sinSigma * sinSigma - 3) * (4 * cosSq - 3);
  return B * sinSigma * (cos2SigmaM + (B / 4) * (cos(sigma) * (2 * cosSq - 1) - last));
}

/** By how much the difference of longitudes on the auxiliary sphere exceeds that on the ellipsoid. */
function getLongitudeGap(sinAlpha: number, sigma: number, cos2SigmaM: number): number {
  const cosSqAlpha = 1 - sinAlpha * sinAlpha;
  const C = (f / 16) * cosSqAlpha * (4 + f * (4 - 3 * cosSqAlpha));
  const wave = cos2SigmaM + C * cos(sigma) * (2 * cos2SigmaM * cos2SigmaM - 1);
  return (1 - C) * f * sinAlpha * (sigma + C * sin(sigma) * wave);
}

/** Length and bearings of the shortest way between two positions on the ellipsoid; null where they coincide. */
export function vincentyInverse(from: Position, to: Position): InverseSolution | null {
  const L = (to.lng - from.lng) * radians;
  const { sinU: sinU1, cosU: cosU1 } = reduceLatitude(from.lat);
  const { sinU: sinU2, cosU: cosU2 } = reduceLatitude(to.lat);

  for (let round = 0, lambda = L; round < mostRounds; round++) {
    const east = cosU2 * sin(lambda);
    const north = cosU1 * sinU2 - sinU1 * cosU2 * cos(lambda);
    const sinSigma = hypot(east, north);
    if (sinSigma === 0) return null;
    const cosSigma = sinU1 * sinU2 + cosU1 * cosU2 * cos(lambda);
    const sigma = atan2(sinSigma, cosSigma);
    const sinAlpha = (cosU1 * east) / sinSigma;
    const cosSqAlpha = 1 - sinAlpha * sinAlpha;
    // Along the equator the fraction is 0 / 0.
    const cos2SigmaM = cosSqAlpha ? cosSigma - (2 * sinU1 * sinU2) / cosSqAlpha : 0;
    const next = L + getLongitudeGap(sinAlpha, sigma, cos2SigmaM);
    if (Math.abs(next - lambda) <= tolerance) {
      const { A, B } = getSeries(cosSqAlpha);
      return {
        distance: toMillimetres(b * A * (sigma - getArcGap(B, sigma, cos2SigmaM))),
        initialBearing: atan2(east, north) / radians,
        finalBearing: atan2(cosU1 * sin(lambda), cosU1 * sinU2 * cos(lambda) - sinU1 * cosU2) / radians,
      };
    }
    lambda = next;
  }

  // The iteration does not settle for points that lie nearly opposite each other.
  const [lat1, lat2] = [from.lat * radians, to.lat * radians];
  const initialBearing = atan2(sin(L), cos(lat1) * tan(lat2) - sin(lat1) * cos(L)) / radians;
  return { distance: toMillimetres(Math.PI * a), initialBearing, finalBearing: 0 };
}

/** The geodesic that leaves `start` on a bearing, as a function from metres to positions; longitudes run on past ±180°. */
export function followGeodesic(start: Position, bearing: number): (metres: number) => Position {
  const [sinBearing, cosBearing] = [sin(bearing * radians), cos(bearing * radians)];
  const { tanU, sinU, cosU } = reduceLatitude(start.lat);
  const sigma1 = atan2(tanU, cosBearing);
  const sinAlpha = cosU * sinBearing;
  const { A, B } = getSeries(1 - sinAlpha * sinAlpha);

  return (metres) => {
    const plainSigma = metres / (b * A);
    let sigma = plainSigma;
    for (let change = Infinity; change > tolerance;) {
      const next = plainSigma + getArcGap(B, sigma, cos(2 * sigma1 + sigma));
      change = Math.abs(next - sigma);
      sigma = next;
    }
    const [sinSigma, cosSigma] = [sin(sigma), cos(sigma)];
    const across = hypot(sinAlpha, sinU * sinSigma - cosU * cosSigma * cosBearing);
    const lat = atan2(sinU * cosSigma + cosU * sinSigma * cosBearing, (1 - f) * across);
    const lambda = atan2(sinSigma * sinBearing, cosU * cosSigma - sinU * sinSigma * cosBearing);
    const L = lambda - getLongitudeGap(sinAlpha, sigma, cos(2 * sigma1 + sigma));
    return { lat: lat / radians, lng: start.lng + L / radians };
  };
}

import { convert } from 'geo-coordinates-parser';

const decimals = /^([-+]?\d{1,2}(?:\.\d+)?)°?\s*([NS])?\s*[,;\s]\s*([-+]?\d{1,3}(?:\.\d+)?)°?\s*([EW])?$/i;

function read(text: string): { lat: number; lon: number } {
  // The parser takes "50.08" for 50 degrees and 8 minutes.
  const [, lat, northOrSouth = '', lon, eastOrWest = ''] = decimals.exec(text) ?? [];
  if (lat && lon) {
    return { lat: +lat * (/s/i.test(northOrSouth) ? -1 : 1), lon: +lon * (/w/i.test(eastOrWest) ? -1 : 1) };
  }
  const signsLast = text.replace(/^([NS])\s*(\d+\.\d+)°?[,;\s]+([EW])\s*(\d+\.\d+)°?$/i, '$2$1 $4$3');
  if (signsLast !== text) return read(signsLast);
  const { decimalLatitude, decimalLongitude } = convert(text);
  return { lat: decimalLatitude, lon: decimalLongitude };
}

/** The point that a text names in decimals, or in degrees and minutes; nothing for any other text. */
export function readCoordinates(text: string): { lat: number; lon: number } | undefined {
  try {
    const point = read(text);
    return Math.abs(point.lat) <= 90 && Math.abs(point.lon) <= 180 ? point : undefined;
  } catch {
    return undefined;
  }
}

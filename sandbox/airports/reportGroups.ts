/*
 * Turns the sample weather into the text groups that reports and forecasts share. Input is in
 * kelvin, metres and metres per second; the airport's code decides the units and the wording. The
 * rounding of visibility and cloud height sits in reportVisibility and findCloudLayer, which both
 * writeSky and findFlightCategory use, so the category rests on the rounded values. Empty groups
 * are dropped before joining, which keeps double spaces out.
 */
import type { Weather } from '../world/weatherAt';

/**
 * Rounds first, then pads; a longer number is not cut, so 7 becomes 07 and 123 stays as it is.
 */
export const writeDigits = (value: number, count = 2) => String(Math.round(value)).padStart(count, '0');

/** DDHH */
export function writeDayHour(ts: number): string {
  const time = new Date(ts);
  return writeDigits(time.getUTCDate()) + writeDigits(time.getUTCHours());
}

/** DDHHMM */
export const writeTime = (ts: number) => writeDayHour(ts) + writeDigits(new Date(ts).getUTCMinutes());

/** Miles, inches of mercury and remarks. */
export const isNorthAmerican = (icao: string) => /^(?:[KC]|P[AH])/.test(icao);

const usesMetresPerSecond = (icao: string) => /^[UZ]/.test(icao);

/** Present weather as airports write it, such as `-RA` or `+TSRA`; nothing in dry weather. */
export function describePresentWeather({
  rain,
  snowfall,
  lightning,
  fog,
  visibility,
  temperature,
}: Weather): string {
  const isWet = rain > 0.05;
  if (!isWet) return fog > 0.5 && visibility < 1000 ? 'FG' : visibility < 5000 ? 'BR' : '';
  const strength = rain < 0.8 ? '-' : rain > 4 ? '+' : '';
  // Rain is above 0.05 here, so the division can't meet a zero.
  const share = snowfall / rain;
  // The first match wins: a snowfall of 0.8 in a rain of 2 is a share of 0.4, hence RASN. Frost is
  // tested before drizzle, so light rain below 272.5 K is FZRA, not DZ.
  const fall =
    share > 0.6 ? 'SN' : share > 0.2 ? 'RASN' : temperature < 272.5 ? 'FZRA' : rain < 0.15 ? 'DZ' : 'RA';
  return `${strength}${lightning > 0.05 ? 'TS' : ''}${fall}`;
}

/** The visibility that is written: never more than there is. */
export const reportVisibility = ({ visibility }: Weather): number =>
  visibility >= 9999 ? 9999 : Math.max(Math.floor(visibility / 100) * 100, 100);

function findCloudLayer({ cloudBase, lowClouds, middleClouds }: Weather) {
  const cover = Math.max(lowClouds, middleClouds);
  if (cloudBase === undefined || cover < 0.1) return undefined;
  const amount = cover > 0.9 ? 'OVC' : cover > 0.6 ? 'BKN' : cover > 0.35 ? 'SCT' : 'FEW';
  // 30.48 m are a hundred feet: a base of 250 m gives 8. The lowest value is 1, so a cloud on the
  // ground still has a height. Covers above 0.6, BKN and OVC, make a ceiling.
  return { amount, hundredsOfFeet: Math.max(Math.round(cloudBase / 30.48), 1), isCeiling: cover > 0.6 };
}

/** The flight rules of the report as it is written, so that a reader of the text finds the same. */
export function findFlightCategory(weather: Weather): 'V' | 'M' | 'I' | 'L' {
  const layer = findCloudLayer(weather);
  const ceiling = layer?.isCeiling ? layer.hundredsOfFeet * 100 : Infinity;
  const miles = reportVisibility(weather) / 1609;
  if (ceiling < 500 || miles < 1) return 'L';
  if (ceiling < 1000 || miles < 3) return 'I';
  return ceiling < 3000 || miles < 5 ? 'M' : 'V';
}

/**
 * For example, 6 m/s from 243 degrees with gusts of 12 becomes 24012G23KT. Gusts are told when
 * they exceed the wind by more than 5.1 m/s, about ten knots.
 */
export function writeWind(icao: string, { windSpeed, gust, windDirection }: Weather): string {
  const [unit, factor] = usesMetresPerSecond(icao) ? ['MPS', 1] : ['KT', 1.944];
  if (windSpeed < 0.5) return `00000${unit}`;
  // North is written 360: a direction of 3 rounds to 0, which the fallback replaces.
  const direction = windSpeed < 1.3 ? 'VRB' : writeDigits(Math.round(windDirection / 10) * 10 || 360, 3);
  const gusts = gust > windSpeed + 5.1 ? `G${writeDigits(gust * factor)}` : '';
  return `${direction}${writeDigits(windSpeed * factor)}${gusts}${unit}`;
}

/** Rounded down to a quarter or a whole mile, which never crosses a limit of the flight rules. */
function writeMiles(weather: Weather, isForecast: boolean): string {
  const metres = reportVisibility(weather);
  // 9999 is a cap, not a measure, so beyond it the true visibility counts: 16,000 m give 9SM.
  const miles = (metres === 9999 ? weather.visibility : metres) / 1609;
  if (isForecast && miles > 6) return 'P6SM';
  if (miles >= 3) return `${Math.min(Math.floor(miles), 10)}SM`;
  if (miles < 0.25) return 'M1/4SM';
  // 4500 m are 2.8 miles, so the fraction is 3/4 and the text 2 3/4SM. Below one mile the zero is
  // filtered out and the fraction stands alone.
  const fraction = ['', '1/4', '1/2', '3/4'][Math.floor((miles % 1) * 4)];
  return `${[Math.floor(miles), fraction].filter(Boolean).join(' ')}SM`;
}

/** Visibility, present weather and clouds. */
export function writeSky(icao: string, weather: Weather, isForecast = false): string {
  const layer = findCloudLayer(weather);
  const type = weather.lightning > 0.05 ? 'CB' : '';
  const clouds = layer && `${layer.amount}${writeDigits(layer.hundredsOfFeet, 3)}${type}`;
  const present = describePresentWeather(weather);
  const metres = reportVisibility(weather);
  if (isNorthAmerican(icao)) {
    // High clouds are left out above an overcast layer, which would hide them.
    const high = weather.highClouds > 0.3 && layer?.amount !== 'OVC' && 'SCT250';
    const sky = [clouds, high].filter(Boolean).join(' ') || (isForecast ? 'SKC' : 'CLR');
    return [writeMiles(weather, isForecast), present, sky].filter(Boolean).join(' ');
  }
  // This needs all three: capped visibility, no cloud layer and no present weather. High clouds
  // don't count here.
  if (metres === 9999 && !clouds && !present) return 'CAVOK';
  return [writeDigits(metres, 4), present, clouds ?? 'NSC'].filter(Boolean).join(' ');
}

/*
 * Finds layers of air that differ from the standard atmosphere and places a label in the middle of
 * each. For a column's left edge, `scanClasses` takes the difference at each pressure level,
 * interpolates it for each pixel row and rounds it to steps of 5 K; `listIsaLabels` then turns
 * runs of equal steps into texts. It needs a chart with a forecast.
 */
import { metrics, utils } from '@kovraCore';
import { readField } from '../model/forecastRecord';
import { flightLevels, getLevelY, levelAltitudes, type Chart } from './createChart';

const classKelvin = 5;
const lowestAltitudeM = 3048;
const labelGapPx = 12;
const levelGapPx = 7;

const getIsaTemperature = (altitude: number) =>
  altitude > 11_000 ? 216.65 : Math.round(288.15 - 0.006496062992125984 * altitude);

/** NaN beside a gap. */
function interpolate(values: readonly (number | null)[], index: number, share: number): number {
  const at = (offset: number) => values[utils.clamp0X(index + offset, values.length)] ?? NaN;
  return utils.spline(at(-1), at(0), at(1), at(2), share);
}

/** The class of the difference from the standard atmosphere at each y, along the left edge of a column. */
function scanClasses(chart: Chart, column: number): number[] {
  // Integer keys are listed in rising order, so 150 hPa comes first and y grows along the list, as
  // the search below requires.
  const levels = Object.entries(levelAltitudes).flatMap(([level, altitude]) => {
    const temperatures = readField(chart.forecast!, `temp-${level}h`);
    // Halfway between the centres of the previous column and this one lies this column's left
    // edge.
    const difference = interpolate(temperatures, column - 1, 0.5) - getIsaTemperature(altitude);
    return Number.isNaN(difference) ? [] : [{ y: getLevelY(chart, Number(level)), difference }];
  });
  if (levels.length < 2) return [];
  const differences = levels.map(({ difference }) => difference);
  return Array.from({ length: chart.groundY }, (_, y) => {
    // Stops at the last but one level, so that `upper + 1` exists.
    const upper = utils.clamp0X(
      levels.findLastIndex((level) => level.y <= y),
      levels.length - 1,
    );
    const share = utils.clamp((y - levels[upper]!.y) / (levels[upper + 1]!.y - levels[upper]!.y), 0, 1);
    return Math.round(interpolate(differences, upper, share) / classKelvin);
  });
}

/**
 * Keeps a label 7 px off the rows of wind barbs: beside a level at 100, y 97 becomes 93.
 */
function avoidLevels(chart: Chart, y: number): number {
  const levelY = flightLevels.ifr
    .map((level) => getLevelY(chart, level))
    .find((row) => Math.abs(row - y) < levelGapPx);
  return levelY === undefined ? y : levelY + (y < levelY ? -levelGapPx : levelGapPx);
}

/** Names the layers of high air that are warmer or colder than the standard atmosphere, in every fourth column. */
export function listIsaLabels(chart: Chart) {
  const labels: { x: number; y: number; text: string; color: string }[] = [];
  const convert = (kelvin: number) => metrics.temp.convertNumber(273.15 + kelvin, 2);
  for (let column = 3; column < chart.columns - 3; column += 4) {
    const classes = scanClasses(chart, column);
    let [start, lastMiddle] = [0, 0];
    classes.forEach((found, row) => {
      // Past the last row the comparison is with undefined, which closes the final run too.
      if (found === classes[row + 1]) return;
      const middle = Math.round((start + row) / 2);
      const y = avoidLevels(chart, middle);
      if (found && middle - lastMiddle > labelGapPx && chart.rpY.invert(y) >= lowestAltitudeM) {
        // Subtracting the converted zero removes the unit's offset: 5 K give 41 - 32 = 9 °F.
        const degrees = Math.round(convert(found * classKelvin) - convert(0));
        const text = `ISA ${degrees > 0 ? '+' : ''}${degrees}°`;
        labels.push({ x: column * chart.tdWidth, y, text, color: found > 0 ? '#761313' : '#054905' });
      }
      [start, lastMiddle] = [row + 1, middle];
    });
  }
  return labels;
}

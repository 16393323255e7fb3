import {
  brakingActionPhrases,
  depositDepthPhrases,
  runwayContaminationPhrases,
  runwayDepositPhrases,
} from './phrases';

function nameRunway(digits: string, side: string): string {
  const number = Number(digits);
  if (number === 88) return 'All runways';
  if (number === 99) return 'Runway conditions, no new information received:';
  // Right-hand runways of the form without letters are written 50 higher.
  return number > 50 ? `Runway ${String(number - 50).padStart(2, '0')}R` : `Runway ${digits}${side}`;
}

function describeDepth(code: string): string | undefined {
  const depth = Number(code);
  return depth >= 1 && depth <= 90 ? `up to ${depth}mm` : depositDepthPhrases[code];
}

function describeBraking(code: string): string | undefined {
  return Number(code) < 91 ? `friction coeficient ${Number(code)}%` : brakingActionPhrases[code];
}

const after = (separator: string, phrase: string | undefined) => (phrase ? separator + phrase : '');

/** The state of a runway from the fields of its group; slashes stand for what was not reported. */
export function describeRunway(fields: (string | undefined)[]): string {
  const [digits = '', side = '', cleared, deposit = '', extent = '', depth = '', braking = '//'] = fields;
  const surface =
    cleared || deposit === '0'
      ? ' clear'
      : runwayDepositPhrases[deposit] +
        after(', ', runwayContaminationPhrases[extent]) +
        after(' ', describeDepth(depth));
  return nameRunway(digits, side) + surface + after(', ', describeBraking(braking));
}

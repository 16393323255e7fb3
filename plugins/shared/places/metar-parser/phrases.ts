/*
 * Holds the English wording for the codes of a report, in tables keyed by the code as written. The
 * parsers join the phrases to numbers and to each other as they are, so a blank at the start or
 * end of a phrase is part of it. `wordPhrases` merges several tables for words that stand alone;
 * where two share a key, the one spread later wins.
 */
import { weatherWords } from '../present-weather/index';

/** The words of the decoder. Pilots read them in English everywhere, so they are not translated. */
type Phrases = Record<string, string>;

/**
 * P and M stand before the range and end in a blank; U, D and N follow it, and the caller adds the
 * blank.
 */
export const rvrPhrases: Phrases = {
  P: 'is greater than ',
  M: 'is below ',
  U: 'with improvement',
  D: 'with aggravation',
  N: 'with no change',
};

export const runwayDepositPhrases: Phrases = {
  0: ' clear & dry',
  1: ' damp',
  2: ' wet',
  3: ' rime or frost covered',
  4: ' dry snow',
  5: ' wet snow',
  6: ' slush',
  7: ' ice',
  8: ' compacted or rolled snow',
  9: ' frozen ruts or ridges',
  '/': ' clearance in progress',
};

/**
 * Other digits have no entry and give undefined.
 */
export const runwayContaminationPhrases: Phrases = {
  1: '10% or less contamination',
  2: '11% to 25% contamination',
  5: '26% to 50% contamination',
  9: '51% to 100% contamination',
};

export const brakingActionPhrases: Phrases = {
  91: 'braking action bad',
  92: 'braking action bad/moderate',
  93: 'braking action moderate',
  94: 'braking action moderate/good',
  95: 'braking action good',
  99: 'braking and friction not specified',
};

/**
 * Codes 92 to 95 also stand in the braking table with another meaning, so the place of the digits
 * in the group must decide which table is asked.
 */
export const depositDepthPhrases: Phrases = {
  92: 'up tp 10cm',
  93: 'up tp 15cm',
  94: 'up tp 20cm',
  95: 'up tp 25cm',
  96: 'up tp 30cm',
  97: 'up tp 35cm',
  98: 'up tp 40cm or more',
};

/**
 * Keyed by first letter, so `X-ray` answers to X.
 */
const phoneticAlphabet: Phrases = Object.fromEntries(
  `Alpha Bravo Charlie Delta Echo Foxtrot Golf Hotel India Juliet Kilo Lima Mike November Oscar Papa Quebec Romeo
  Sierra Tango Uniform Victor Whiskey X-ray Yankee Zulu`
    .split(/\s+/)
    .map((word) => [word[0], word]),
);

export const skyConditionPhrases: Phrases = {
  NCD: 'No clouds',
  SKC: 'Sky clear',
  CLR: 'No clouds under 12,000 ft',
  NSC: 'No significant clouds',
  CAVOK: 'Ceiling and visibility OK',
};

/**
 * Units follow the number directly, as in "10km"; directions come after "m" and bring their own
 * blank.
 */
export const visibilityUnitPhrases: Phrases = {
  KM: 'km',
  SM: 'sm',
  N: ' at north direction',
  NE: ' at north-east direction',
  E: ' at east direction',
  SE: ' at south-east direction',
  S: ' at south direction',
  SW: ' at south-west direction',
  W: ' at west direction',
  NW: ' at north-west direction',
};

export const cloudCoverPhrases: Phrases = { FEW: 'few', SCT: 'scattered', BKN: 'broken', OVC: 'overcast' };

/**
 * Letters without an entry count as no cloud type, which `readCloudLayer` relies on for `FT`.
 */
export const cloudTypePhrases: Phrases = {
  CB: 'cumulonimbus',
  TCU: 'towering cumulus',
  CI: 'cirrus',
  CU: 'cumulus',
  SC: 'stratocumulus',
  CS: 'cirrostratus',
};

const reportPhrases: Phrases = {
  NSW: 'No significant weather',
  NOSIG: 'No significant change',
  AO1: 'AMOS station',
  AO2: 'ASOS station',
  AUTO: 'Automatic observation',
  COR: 'Corrected',
  SPECI: 'Speci',
  SP: 'Speci',
  PRESFR: 'Pressure falling rapidly',
  PRESRR: 'Pressure rising rapidly',
  NIL: 'No report',
  CNL: 'Cancelled',
  SNOCLO: 'Aerodrome closed due to snow',
  'R/SNOCLO': 'Aerodrome closed due to snow',
};

/**
 * `describeChange` throws for a code that is not here, so a new change word needs an entry as well
 * as a place in its pattern.
 */
export const changePhrases: Phrases = {
  TEMPO: 'temporarily',
  BECMG: 'becoming',
  INTER: 'intermittent changes expected',
  FM: 'from',
  AT: 'at',
  TL: 'until',
  PROB30: 'with 30% probability',
  PROB40: 'with 40% probability',
};

/** For words that stand alone. A map, since any word of a report is looked up in it. */
export const wordPhrases = new Map(
  Object.entries({
    ...skyConditionPhrases,
    ...phoneticAlphabet,
    ...changePhrases,
    ...reportPhrases,
    ...weatherWords,
  }),
);

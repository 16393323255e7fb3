/*
 * Puts warnings into words in four languages. The country of a place first decides which languages
 * its warnings come in; each of these codes then picks one wording, which is filled in with the
 * kind of warning and the name of the area. The letters of the warning kinds key the event names,
 * so a new kind does not compile until every language names it.
 */
import type { WarningType } from './warningKinds';

/**
 * What one language must supply. The table below is checked against this with `satisfies`, which
 * keeps its keys as literal types, and the language codes are derived from them.
 */
interface Wording {
  events: Record<WarningType, string>;
  sender: string;
  /**
   * Opens every description, whatever the severity, so an advisory consists of this sentence
   * alone.
   */
  madeUp: string;
  /** Paragraphs that graver warnings add; `{area}` stands for where. */
  paragraphs: string[];
  /**
   * Given only with grave warnings; an advisory gets an empty string instead.
   */
  instruction: string;
}

// prettier-ignore
const wordings = {
  en: {
    events: { W: 'Strong wind', R: 'Heavy rain', S: 'Heavy snowfall', T: 'Thunderstorms', H: 'High temperature', L: 'Low temperature', G: 'Fog' },
    sender: 'Sample weather service',
    madeUp: 'This warning is made up: it tells of the sample world, not of the real weather.',
    paragraphs: [
      '* WHERE...{area}, above all in exposed places and on higher ground.',
      '* IMPACTS...Roads, railways and flights may be delayed or closed for a time. Power and phone lines can fail, and remote places may be hard to reach.',
    ],
    instruction: 'Put off journeys that can wait, keep a lamp and a charged phone at hand, and look in on neighbours who live alone.',
  },
  de: {
    events: { W: 'Sturm', R: 'Starkregen', S: 'Starker Schneefall', T: 'Gewitter', H: 'Hitze', L: 'Strenger Frost', G: 'Nebel' },
    sender: 'Beispiel-Wetterdienst',
    madeUp: 'Diese Warnung ist erfunden: Sie gilt der Beispielwelt, nicht dem wirklichen Wetter.',
    paragraphs: [
      '* GEBIET...{area}, vor allem in freien und höheren Lagen.',
      '* FOLGEN...Straßen, Bahnen und Flüge können verspätet oder zeitweise gesperrt sein. Strom und Telefon können ausfallen, abgelegene Orte schwer erreichbar sein.',
    ],
    instruction: 'Verschieben Sie Fahrten, die warten können, halten Sie Lampe und geladenes Telefon bereit und sehen Sie nach allein lebenden Nachbarn.',
  },
  fr: {
    events: { W: 'Vent violent', R: 'Fortes pluies', S: 'Fortes chutes de neige', T: 'Orages', H: 'Forte chaleur', L: 'Grand froid', G: 'Brouillard' },
    sender: 'Service météo d’exemple',
    madeUp: 'Cette alerte est inventée : elle concerne le monde d’exemple, pas le temps réel.',
    paragraphs: [
      '* ZONE...{area}, surtout dans les lieux exposés et en altitude.',
      '* EFFETS...Routes, trains et vols peuvent être retardés ou interrompus. Le courant et le téléphone peuvent être coupés, les lieux isolés difficiles d’accès.',
    ],
    instruction: 'Reportez les trajets qui peuvent attendre, gardez une lampe et un téléphone chargé à portée de main et prenez des nouvelles des voisins isolés.',
  },
  es: {
    events: { W: 'Viento fuerte', R: 'Lluvias intensas', S: 'Nevadas intensas', T: 'Tormentas', H: 'Calor intenso', L: 'Frío intenso', G: 'Niebla' },
    sender: 'Servicio meteorológico de ejemplo',
    madeUp: 'Este aviso es inventado: se refiere al mundo de ejemplo, no al tiempo real.',
    paragraphs: [
      '* ZONA...{area}, sobre todo en lugares expuestos y elevados.',
      '* EFECTOS...Puede haber retrasos o cortes en carreteras, trenes y vuelos. La luz y el teléfono pueden fallar, y costará llegar a los lugares apartados.',
    ],
    instruction: 'Aplace los viajes que puedan esperar, tenga a mano una linterna y un teléfono cargado y esté pendiente de los vecinos que viven solos.',
  },
} satisfies Record<string, Wording>;

/**
 * Follows the keys of the table, so adding a language there widens this type.
 */
export type WarningLanguage = keyof typeof wordings;

/** The countries that publish in a language besides English. */
const countries: [WarningLanguage, string][] = [
  ['de', 'DE AT CH LI LU'],
  ['fr', 'FR BE CH LU CA MG CD CI SN ML NE TD CM MA DZ TN'],
  ['es', 'ES MX AR CL CO PE VE BO EC PY UY CU GT US'],
];

/**
 * English comes first, then the others in the order of the table: CH gives en, de, fr. The codes
 * are searched as one string, where the spaces keep a two-letter code from matching across two
 * neighbours. The default `--` occurs in none, so a place without a country gets English only.
 */
export const findWarningLanguages = (country = '--'): WarningLanguage[] => [
  'en',
  ...countries.filter(([, codes]) => codes.includes(country)).map(([language]) => language),
];

/** An advisory is told in a sentence; graver warnings in paragraphs and with instructions. */
export function writeWarning(type: WarningType, isGrave: boolean, area: string, language: WarningLanguage) {
  // The area is filled in after joining, and only at the first `{area}`, so the paragraphs of a
  // language may hold it just once. The advisory text has no such mark and stays as it is; there
  // the headline alone names the area.
  const { events, sender, madeUp, paragraphs, instruction } = wordings[language];
  return {
    headline: `${events[type]}: ${area}`,
    description: [madeUp, ...(isGrave ? paragraphs : [])].join('\n').replace('{area}', area),
    instruction: isGrave ? instruction : '',
    event: events[type],
    senderName: sender,
  };
}

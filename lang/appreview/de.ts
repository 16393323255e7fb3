/*
 * German texts for asking users how they like the app, from greeting through suggestions to a
 * store rating.
 */
import type english from './en';

/**
 * The keys must match the English table letter for letter, POROBLEMS_ included, or satisfies fails
 * to compile. {userName} has single braces here, and the lower-case question reads on from the
 * greeting's comma.
 */
export default {
  INTROPAGE_TITLE_HELLO: 'Hallo',
  INTROPAGE_TITLE_HELLO_USER: 'Hallo {userName},',
  INTROPAGE_TITLE_QUESTION: 'wie gefällt dir Kovra?',
  INTROPAGE_BTN_LIKE: 'Ich liebe es!',
  INTROPAGE_BTN_IMPROOVEMENT: 'Ich habe einen Vorschlag',
  PROBLEMPAGE_TITLE_QUESTION: 'Was können wir besser machen?',
  PROBLEMPAGE_BTN_OTHER: 'Andere Vorschläge',
  PROBLEMPAGE_TEXTFIEL_PLACEHOLDER: 'Bitte schreib uns deinen Vorschlag',
  PROBLEMPAGE_BTN_SUBMIT: 'Absenden',
  THANKYOUPAGE_TITLE: 'Danke und einen schönen Tag',
  THANKYOUPAGE_TEXT_MOREINFO: 'Mehr Informationen findest du auf',
  POROBLEMS_FORECASTPRECISION: 'Genauigkeit der Vorhersage',
  POROBLEMS_BUGS: 'Programmfehler',
  POROBLEMS_MAP: 'Ein Fehler auf der Karte',
  POROBLEMS_MISSINGFUNCTIONALITY: 'Fehlende Funktion',
  POROBLEMS_LOCATION: 'Falscher Standort',
  REVIEW_TITLE: 'Das freut uns!',
  REVIEW_TEXT: 'Würdest du uns im Store eine kurze Bewertung schreiben?',
  REVIEW_RATEUS_TEXT: 'Bewertung schreiben bei',
  REVIEW_LEAVE_TEXT: 'Vielleicht später',
} satisfies Record<keyof typeof english, string>;

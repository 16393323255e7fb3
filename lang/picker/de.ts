/*
 * Gives the German labels for the weather picker and its menu, with keys tied to the English table
 * by type only.
 */
import type english from './en';

/**
 * Menu labels pair a main word with a detail in a small tag, so they need HTML rendering. A
 * {{value}} of 10 gives "10 Sekunden".
 */
export default {
  PICKER_TIMEOUT: 'Wetteranzeige schließen nach',
  PICKER_SECONDS: '{{value}} Sekunden',
  PICKER_ALWAYS_ON: 'Immer an',
  PICKER_NUMBER: 'Zahl',
  PICKER_STRING: 'Text',
  PICKER_DIRECTION: 'Richtungen anzeigen als',
  PICKER_COORDS_ELEV: 'Koordinaten & Höhe anzeigen',
  PICKER_LOADING: 'Wird geladen ...',
  PICKER_WARNINGS: 'Warnungen<small>für diesen Punkt</small>',
  PICKER_FORECAST: 'Vorhersage<small>für diesen Punkt</small>',
  PICKER_DISTANCE: 'Entfernung<small>& Routenplan</small>',
  PICKER_SOUNDING: 'Vertikalprofil<small>für diesen Punkt</small>',
  PICKER_SUN_MOON: 'Sonne/Mond<small>Stand</small>',
  PICKER_WIND_TRAJECTORIES: 'Wind<small>Trajektorien</small>',
  PICKER_SHARE: 'Teilen<small>dieser Karte</small>',
  PICKER_SETTINGS: 'Einstellungen<small>der Anzeige</small>',
  PICKER_ABOUT: 'Über die Daten',
} satisfies Record<keyof typeof english, string>;

/*
 * Gives the German texts for radar and satellite views, including time labels, outage notices and
 * a prompt to report radar problems.
 */
import type english from './en';

/**
 * An {hour} of 2 gives "Nächste 2 Std." or "vor 2 Std.". Single and double braces are both in use,
 * so keep each placeholder's form. The promo quotes the menu item "Problem melden", which should
 * match its label.
 */
export default {
  RADSAT_OVERLAY_WITH_RADAR: 'Mit Radar überlagern',
  RADSAT_OVERLAY_WITH_SATELLITE: 'Mit Satellit überlagern',
  RADSAT_SAT: 'SAT',
  RADSAT_RAD: 'RAD',
  RADSAT_PLAY_WITH_FORECAST: 'Mit Vorhersage abspielen',
  RADSAT_VISIBLE: 'Sichtbar',
  RADSAT_BLUE: 'Blau',
  RADSAT_INFRA: 'Infrarot',
  RADSAT_NEXT_X_HOUR: 'Nächste {hour} Std.',
  RADSAT_X_HOUR_AGO: 'vor {hour} Std.',
  RADSAT_SATELLITE_OUTAGE_MESSAGE: 'In diesen Regionen sind Daten ausgefallen: {regions}.',
  RADSAT_SATELLITE_OUTAGE_REGION_AMERICA_WEST: 'Westamerika',
  RADSAT_SATELLITE_OUTAGE_REGION_AMERICA_EAST: 'Ostamerika',
  RADSAT_SATELLITE_OUTAGE_REGION_ASIA_WEST: 'Westasien',
  RADSAT_SATELLITE_OUTAGE_REGION_ASIA_EAST: 'Ostasien',
  RADSAT_SATELLITE_OUTAGE_REGION_AFRICA_EUROPE: 'Afrika, Europa',
  RADSAT_MORE: 'Mehr Optionen ...',
  RADSAT_JUST_MORE: 'Mehr ...',
  RADAR_ISSUE_PROMO:
    'Stimmt etwas mit dem Radar nicht? Sag es uns mit <b>Problem melden</b> <span data-icon="{{bugIcon}}"></span> im Radarmenü <span data-icon="{{optionsIcon}}"></span>.',
  RADAR_ISSUE_OK: 'OK',
} satisfies Record<keyof typeof english, string>;

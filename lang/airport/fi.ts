/**
 * Finnish texts for airport details; the wording leaves {{icao}} without a case ending, so any
 * code can stand in its place.
 */
export default {
  AIRPORT_HELIPADS: 'Helikopteripaikat',
  AIRPORT_LIGHTED: 'Valaistu',
  AIRPORT_MAP_LOCK: 'Lukitse kartta',
  AIRPORT_METARS_DETAILED_FORECAST: '{{icao}}: tarkka ennuste',
  AIRPORT_METARS_DISPLAY_AS_STATION: 'Näytä {{icao}} sääasemana',
  AIRPORT_NAME: 'Lentoaseman nimi',
  AIRPORT_SURFACE: 'Päällyste',
  DISPLAY_AIRPORT2: 'Näytä kartalla',
  NEAREST_METARS: 'Lähimmät METAR-sanomat',
  RUNWAYS: 'Kiitotiet',
  TIME_INFO: 'Aikatiedot',
};

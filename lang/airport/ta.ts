/**
 * Tamil texts for airport details; {{icao}} opens two of them, with a space before whatever
 * follows, and METAR stays in Latin letters.
 */
export default {
  AIRPORT_HELIPADS: 'ஹெலிபேடுகள்',
  AIRPORT_LIGHTED: 'விளக்கு வசதி',
  AIRPORT_MAP_LOCK: 'வரைபடத்தைப் பூட்டு',
  AIRPORT_METARS_DETAILED_FORECAST: '{{icao}} விரிவான முன்னறிவிப்பு',
  AIRPORT_METARS_DISPLAY_AS_STATION: '{{icao}} ஐ வானிலை நிலையமாகக் காட்டு',
  AIRPORT_NAME: 'விமான நிலையத்தின் பெயர்',
  AIRPORT_SURFACE: 'தள வகை',
  DISPLAY_AIRPORT2: 'வரைபடத்தில் காட்டு',
  NEAREST_METARS: 'அருகிலுள்ள METAR அறிக்கைகள்',
  RUNWAYS: 'ஓடுபாதைகள்',
  TIME_INFO: 'நேர விவரம்',
};

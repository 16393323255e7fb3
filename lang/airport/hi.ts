/**
 * Hindi texts for airport details; {{icao}} opens both sentences that use it, with the particle
 * after it set off by a space.
 */
export default {
  AIRPORT_HELIPADS: 'हेलीपैड',
  AIRPORT_LIGHTED: 'लाइटिंग',
  AIRPORT_MAP_LOCK: 'मैप लॉक करें',
  AIRPORT_METARS_DETAILED_FORECAST: '{{icao}} का विस्तृत पूर्वानुमान',
  AIRPORT_METARS_DISPLAY_AS_STATION: '{{icao}} को मौसम केंद्र के रूप में दिखाएँ',
  AIRPORT_NAME: 'हवाई अड्डे का नाम',
  AIRPORT_SURFACE: 'पट्टी की सतह',
  DISPLAY_AIRPORT2: 'मैप पर दिखाएँ',
  NEAREST_METARS: 'निकटतम METAR',
  RUNWAYS: 'रनवे',
  TIME_INFO: 'समय की जानकारी',
};

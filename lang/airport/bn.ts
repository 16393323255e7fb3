/**
 * Bengali texts for airport details; in two of them a hyphen joins the case ending to {{icao}}, so
 * keep the pair together.
 */
export default {
  AIRPORT_HELIPADS: 'হেলিপ্যাড',
  AIRPORT_LIGHTED: 'আলোর ব্যবস্থা',
  AIRPORT_MAP_LOCK: 'মানচিত্র লক করুন',
  AIRPORT_METARS_DETAILED_FORECAST: '{{icao}}-এর বিস্তারিত পূর্বাভাস',
  AIRPORT_METARS_DISPLAY_AS_STATION: '{{icao}}-কে আবহাওয়া স্টেশন হিসেবে দেখান',
  AIRPORT_NAME: 'বিমানবন্দরের নাম',
  AIRPORT_SURFACE: 'আস্তরণ',
  DISPLAY_AIRPORT2: 'মানচিত্রে দেখান',
  NEAREST_METARS: 'নিকটতম METAR',
  RUNWAYS: 'রানওয়ে',
  TIME_INFO: 'সময়ের তথ্য',
};

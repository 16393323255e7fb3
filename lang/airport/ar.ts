/**
 * Arabic texts for airport details; {{icao}} takes the airport's code in two of them, and METAR
 * stays in Latin letters.
 */
export default {
  AIRPORT_HELIPADS: 'مهابط المروحيات',
  AIRPORT_LIGHTED: 'مُضاء',
  AIRPORT_MAP_LOCK: 'قفل الخريطة',
  AIRPORT_METARS_DETAILED_FORECAST: 'توقعات مفصلة لـ {{icao}}',
  AIRPORT_METARS_DISPLAY_AS_STATION: 'عرض {{icao}} كمحطة رصد',
  AIRPORT_NAME: 'اسم المطار',
  AIRPORT_SURFACE: 'نوع الرصف',
  DISPLAY_AIRPORT2: 'عرض على الخريطة',
  NEAREST_METARS: 'أقرب تقارير METAR',
  RUNWAYS: 'المدارج',
  TIME_INFO: 'معلومات الوقت',
};

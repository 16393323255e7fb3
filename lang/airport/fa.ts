/**
 * Persian texts for airport details; some words hold a zero-width non-joiner, which is part of
 * their spelling and must survive editing.
 */
export default {
  AIRPORT_HELIPADS: 'پدهای بالگرد',
  AIRPORT_LIGHTED: 'روشنایی',
  AIRPORT_MAP_LOCK: 'قفل نقشه',
  AIRPORT_METARS_DETAILED_FORECAST: 'پیش‌بینی کامل {{icao}}',
  AIRPORT_METARS_DISPLAY_AS_STATION: 'نمایش {{icao}} به‌عنوان ایستگاه هواشناسی',
  AIRPORT_NAME: 'نام فرودگاه',
  AIRPORT_SURFACE: 'روسازی',
  DISPLAY_AIRPORT2: 'نمایش روی نقشه',
  NEAREST_METARS: 'نزدیک‌ترین گزارش‌های METAR',
  RUNWAYS: 'باندها',
  TIME_INFO: 'اطلاعات زمان',
};

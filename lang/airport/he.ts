/**
 * Hebrew texts for airport details; {{icao}} and METAR are Latin letters within right-to-left
 * text, so editors may show them out of order.
 */
export default {
  AIRPORT_HELIPADS: 'משטחי נחיתה למסוקים',
  AIRPORT_LIGHTED: 'תאורה',
  AIRPORT_MAP_LOCK: 'נעל מפה',
  AIRPORT_METARS_DETAILED_FORECAST: 'תחזית מפורטת עבור {{icao}}',
  AIRPORT_METARS_DISPLAY_AS_STATION: 'הצג את {{icao}} כתחנה מטאורולוגית',
  AIRPORT_NAME: 'שם שדה התעופה',
  AIRPORT_SURFACE: 'סוג המשטח',
  DISPLAY_AIRPORT2: 'הצג במפה',
  NEAREST_METARS: 'דיווחי METAR קרובים',
  RUNWAYS: 'מסלולים',
  TIME_INFO: 'נתוני זמן',
};
